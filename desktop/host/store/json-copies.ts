/** A copy of all lists and objects of a JSON value; texts can't change and are shared. */
export function copyJson<T>(value: T): T {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(copyJson) as T;
  // Spread first: assigning a member called "__proto__" to a new object would lose it.
  const copy = { ...value };
  for (const key in copy) copy[key] = copyJson(copy[key]);
  return copy;
}

/** Whether two JSON values are equal. Makes no new objects, because it looks at all conversations at once. */
export function isSameJson(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  let difference = 0;
  for (const key in a) {
    if (!isSameJson(a[key as never], b[key as never])) return false;
    difference += 1;
  }
  for (const _key in b) difference -= 1;
  return difference === 0;
}
