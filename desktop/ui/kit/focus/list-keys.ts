/** Where a key leads from a place in a list whose ends meet; nothing for a key that doesn't walk it. */
export function findNextPlace(key: string, place: number, count: number): number | undefined {
  switch (key) {
    case "Home":
      return 0;
    case "End":
      return count - 1;
    case "ArrowDown":
      return (place + 1) % count;
    case "ArrowUp":
      return (place > 0 ? place : count) - 1;
    default:
      return undefined;
  }
}

/** The same in a list that ends where it ends. From outside it, as from a search field, -1 is the place. */
function findNextPlaceWithinEnds(key: string, place: number, count: number): number | undefined {
  const end = { ArrowUp: 0, ArrowDown: count - 1 }[key];
  return place === end ? place : findNextPlace(key, place, count);
}

/** Leads the focus on in a list that ends where it ends, from the row that has it or from outside. */
export function walkWithinEnds(
  event: Pick<KeyboardEvent, "key" | "preventDefault">,
  rows: HTMLElement[],
): void {
  const place = rows.indexOf(document.activeElement as HTMLElement);
  const next = findNextPlaceWithinEnds(event.key, place, rows.length);
  if (next === undefined) return;
  event.preventDefault();
  rows[next]?.focus();
}
