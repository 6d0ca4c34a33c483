import { isRecord } from "@orvanta/shared/json";

/**
 * What becomes of something that two have changed, neither knowing of the other: what I have left as it was before
 * is as it is now, and where both have changed the same thing, mine counts. Records are compared field by field,
 * and lists item by item, whatever their order.
 */
export function keepOthersChanges<Value>(before: unknown, mine: Value, now: Value): Value {
  if (hasSameContent(mine, before)) return now;
  if (isRecord(mine) && isRecord(now)) {
    const known = isRecord(before) ? before : {};
    const fields = new Set([...Object.keys(now), ...Object.keys(mine)]);
    const merged = Array.from(fields, (field) => [
      field,
      keepOthersChanges(known[field], mine[field], now[field]),
    ]);
    return Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as Value;
  }
  if (Array.isArray(mine) && Array.isArray(now)) {
    const known: unknown[] = Array.isArray(before) ? before : [];
    const kept = now.filter((item) => mine.includes(item) || !known.includes(item));
    const added = mine.filter((item) => !known.includes(item) && !now.includes(item));
    return [...kept, ...added] as Value;
  }
  return mine;
}

/** Of what JSON can hold, in the same order. */
export function hasSameContent(left: unknown, right: unknown): boolean {
  return JSON.stringify(left) === JSON.stringify(right);
}
