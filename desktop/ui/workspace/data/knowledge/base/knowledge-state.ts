import type {
  KnowledgeDocument,
  KnowledgeDocumentPage,
  KnowledgeDocumentSearchResult,
  KnowledgeDocumentSummary,
} from "orvanta";
import type { DocumentDraft } from "./knowledge-repository.ts";

export interface KnowledgeState {
  /** Those that were loaded so far, the last changed first. Absent until the first answer. */
  documents?: KnowledgeDocumentSummary[];
  page?: Omit<KnowledgeDocumentPage, "items">;
  /** Why there is no list. */
  listError?: string;
  /** The next page did not come; it is asked for again when the user wants it. */
  hasPageFailed?: boolean;

  /** Also while it is read, and after that has failed. */
  selectedId?: string;
  /** As it was last read or saved. */
  document?: KnowledgeDocument;
  /** What the user makes of it. */
  draft: DocumentDraft;
  mode: "preview" | "edit";

  query: string;
  searchResult?: KnowledgeDocumentSearchResult;

  /** What is on its way. */
  loading: Partial<Record<"list" | "more" | "document" | "search" | "moreMatches", boolean>>;
  /** The change that is under way; only one is. */
  mutation?: "create" | "save" | "delete";
  /** What went wrong last. */
  error?: string;
}

export const EMPTY_DRAFT: DocumentDraft = { title: "", markdown: "" };

export const initialKnowledge: KnowledgeState = {
  draft: EMPTY_DRAFT,
  mode: "preview",
  query: "",
  loading: {},
};

/** A blank around the title is never saved: whoever saves between two words of it keeps writing behind it. */
export function hasUnsavedDraft({ document, draft }: KnowledgeState): boolean {
  return (
    document !== undefined &&
    (document.title.trim() !== draft.title.trim() || document.markdown !== draft.markdown)
  );
}
