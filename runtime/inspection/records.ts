/**
 * A record of the map's entries in their order. It has no prototype: sources may use any name, and
 * `__proto__` is one.
 */
export function toRecord<Value>(entries: Iterable<[string, Value]>): Record<string, Value> {
  const record = Object.create(null) as Record<string, Value>;
  for (const [name, value] of entries) record[name] = value;
  return record;
}
