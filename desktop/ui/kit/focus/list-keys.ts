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
