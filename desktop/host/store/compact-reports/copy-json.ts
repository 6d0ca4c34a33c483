/** A copy of all lists and objects of a JSON value; texts can't change and are shared. */
export function copyJson<T>(value: T): T {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(copyJson) as T;
  // Spread first: assigning a member called "__proto__" to a new object would lose it.
  const copy = { ...value };
  for (const key in copy) copy[key] = copyJson(copy[key]);
  return copy;
}
