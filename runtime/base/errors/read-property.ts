/** Readers for values of unknown shape: whatever a program or a library has thrown or returned. */

export function readUnknownProperty(value: unknown, key: string): unknown {
  if (typeof value !== "object" || value === null) return undefined;
  try {
    return (value as Record<string, unknown>)[key];
  } catch {
    // A getter of somebody else's object that fails has nothing to tell.
    return undefined;
  }
}

export function readStringProperty(value: unknown, key: string): string | undefined {
  const property = readUnknownProperty(value, key);
  return typeof property === "string" ? property : undefined;
}

export function readNumberProperty(value: unknown, key: string): number | undefined {
  const property = readUnknownProperty(value, key);
  return typeof property === "number" ? property : undefined;
}

export function readBooleanProperty(value: unknown, key: string): boolean | undefined {
  const property = readUnknownProperty(value, key);
  return typeof property === "boolean" ? property : undefined;
}

/** The record's own fields, with a text in place of each one whose getter fails. */
export function copyReadableFields(record: object): Record<string, unknown> {
  try {
    return { ...record };
  } catch {
    return Object.fromEntries(Object.keys(record).map((key) => [key, readField(record, key)]));
  }
}

function readField(record: object, key: string): unknown {
  try {
    return (record as Record<string, unknown>)[key];
  } catch (error) {
    return describeUnreadable(error);
  }
}

export function describeUnreadable(error: unknown): string {
  return `[Unreadable: ${readStringProperty(error, "message") ?? String(error)}]`;
}
