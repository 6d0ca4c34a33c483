import {
  copyReadableFields,
  describeUnreadable,
  readStringProperty,
} from "../../base/errors/index.ts";

/** The JSON text of any value that a workflow may have produced, also of one that can't be read whole. */
export function formatSafeJson(value: unknown, indent?: number): string {
  try {
    return JSON.stringify(value, createSafeJsonReplacer(), indent);
  } catch (error) {
    // Too long or too deep: no copy would change that.
    if (error instanceof RangeError) throw error;
    return JSON.stringify(copyReadable(value, []), createSafeJsonReplacer(), indent);
  }
}

/**
 * Lets `JSON.stringify` write any value that a workflow may have produced: what has no JSON form
 * becomes a text that names it. A replacer remembers where it stands; use a fresh one for each text.
 */
export function createSafeJsonReplacer(): (this: unknown, key: string, value: unknown) => unknown {
  /** The objects from the root down to the one that holds the current key. */
  const ancestors: unknown[] = [];
  return function (_key, value) {
    switch (typeof value) {
      case "bigint":
        return `${value}n`;
      case "function":
        return `[Function ${value.name || "anonymous"}]`;
      case "symbol":
        return value.toString();
      case "object": {
        if (value === null) return null;
        while (ancestors.length > 0 && ancestors.at(-1) !== this) ancestors.pop();
        if (ancestors.includes(value)) return "[Circular]";
        const shown = showMembers(value);
        ancestors.push(value);
        if (shown !== value) ancestors.push(shown);
        return shown;
      }
      default:
        return value;
    }
  };
}

/** What JSON would leave out: the members of a set or a map, and the message of an error. */
function showMembers(value: object): object {
  try {
    if (value instanceof Set) return [...value];
    if (value instanceof Map) {
      const entries: [unknown, unknown][] = [...value];
      const isRecord = entries.every(([key]) => typeof key === "string");
      return isRecord ? Object.fromEntries(entries) : entries;
    }
    if (value instanceof Error) {
      return { message: readStringProperty(value, "message"), ...copyReadableFields(value) };
    }
  } catch {
    // What can't be read says so when it is written.
  }
  return value;
}

/** A plain copy in which a text stands for each member that can't be read. */
function copyReadable(value: unknown, ancestors: unknown[]): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (ancestors.includes(value)) return "[Circular]";
  const path = [...ancestors, value];
  try {
    const plain = "toJSON" in value && typeof value.toJSON === "function" ? value.toJSON() : value;
    if (typeof plain !== "object" || plain === null) return plain;
    const shown = showMembers(plain);
    if (Array.isArray(shown)) return shown.map((item) => copyReadable(item, path));
    return Object.fromEntries(
      Object.entries(copyReadableFields(shown)).map(([key, member]) => [
        key,
        copyReadable(member, path),
      ]),
    );
  } catch (error) {
    return describeUnreadable(error);
  }
}
