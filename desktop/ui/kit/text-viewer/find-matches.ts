/**
 * Where a query stands in a text, whatever the case of its letters: the places of its first letters. Letters
 * are compared one by one, so that a place in the compared text is the same place in the text itself.
 */
export function findMatches(foldedText: string, query: string): number[] {
  const wanted = foldCase(query.trim());
  const places: number[] = [];
  if (wanted === "") return places;
  let place = foldedText.indexOf(wanted);
  while (place >= 0) {
    places.push(place);
    place = foldedText.indexOf(wanted, place + wanted.length);
  }
  return places;
}

/** As long as the text. Alone, "İ" becomes two letters, and "Σ" has two small ones. */
export function foldCase(text: string): string {
  return text.replaceAll("İ", "i").replace(/[Σς]/g, "σ").toLowerCase();
}
