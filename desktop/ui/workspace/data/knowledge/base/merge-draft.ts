import { keepOthersChanges } from "../../../../model/projects/index.ts";
import type { DocumentDraft } from "./knowledge-repository.ts";

/**
 * What becomes of a draft when its document has been changed meanwhile. What the user hasn't touched stays as it is
 * stored now. `isContested` tells that both have changed the same field: there the draft keeps the user's text.
 */
export function mergeDraft(
  opened: DocumentDraft,
  draft: DocumentDraft,
  stored: DocumentDraft,
): { merged: DocumentDraft; isContested: boolean } {
  const isMine = (field: keyof DocumentDraft) => draft[field] !== opened[field];
  const isTheirs = (field: keyof DocumentDraft) =>
    stored[field] !== opened[field] && stored[field] !== draft[field];
  return {
    merged: keepOthersChanges(opened, draft, { title: stored.title, markdown: stored.markdown }),
    isContested: (["title", "markdown"] as const).some((field) => isMine(field) && isTheirs(field)),
  };
}
