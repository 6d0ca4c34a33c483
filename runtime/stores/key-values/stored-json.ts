/**
 * The JSON text of a value that is to be stored; nothing for what has none. Sets and maps, which JSON would
 * empty, become the lists from which `new Set` and `new Map` make them again.
 */
export function formatStoredJson(value: unknown): string | undefined {
  return JSON.stringify(value, (_key, member: unknown) =>
    member instanceof Set || member instanceof Map ? [...member] : member,
  );
}
