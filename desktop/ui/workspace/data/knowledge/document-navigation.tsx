/*
 * Puts the search box, the document list and the search results over one base. List and results
 * share onOpen, so a document opens the same way from either.
 */
import type { KnowledgeBase } from "./base/index.ts";
import { DocumentList } from "./document-list.tsx";
import { SearchBox } from "./search-box.tsx";
import { SearchResults } from "./search-results.tsx";

export interface DocumentNavigationProps {
  base: KnowledgeBase;
  onOpen(documentId: string): void;
}

/** What leads to a document. */
export function DocumentNavigation({ base, onOpen }: DocumentNavigationProps) {
  return (
    <>
      <SearchBox base={base} />
      <DocumentList base={base} onOpen={onOpen} />
      <SearchResults base={base} onOpen={onOpen} />
    </>
  );
}
