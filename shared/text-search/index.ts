/**
 * The form in which a text and what somebody searches for are compared. Case doesn't count, nor the dot that
 * "İstanbul" keeps in small letters, nor whether an accent is stored as a character of its own, as Macs do.
 */
export function normalizeSearchText(text: string): string {
  return text.trim().toLocaleLowerCase().normalize("NFC").replaceAll("i\u0307", "i");
}

/** Whether one of the texts holds what is searched for; an empty search finds everything. */
export function matchesSearch(texts: readonly string[], search: string): boolean {
  const wanted = normalizeSearchText(search);
  return wanted === "" || texts.some((text) => normalizeSearchText(text).includes(wanted));
}
