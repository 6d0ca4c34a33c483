const MAX_TITLE_PART_LENGTH = 72;

/** For a new document: the title in small letters and dashes, with a few random characters that make it unique. */
export function createKnowledgeDocumentId(title: string): string {
  const titlePart = title
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9._-]+/g, "-")
    // An id begins with a letter or a digit.
    .replace(/^[._-]+|-+$/g, "")
    .slice(0, MAX_TITLE_PART_LENGTH);
  return `${titlePart || "document"}-${Math.random().toString(36).slice(2, 8)}`;
}
