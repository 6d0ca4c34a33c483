import { copyReadableFields, describeUnreadable, readStringProperty } from "../errors/index.ts";

/** As JSON, each byte takes several letters. */
const MOST_BYTES_IN_BRIEF = 1000;

/** How many times a text writes objects again that lead to a circle. */
const MOST_REPETITIONS = 1000;

/** The JSON text of any value that a workflow may have produced, also of one that can't be read whole. */
export function formatSafeJson(value: unknown, indent?: number, isBrief = false): string {
  try {
    return JSON.stringify(value, createSafeJsonReplacer(isBrief), indent);
  } catch (error) {
    // Too long or too deep: no copy would change that.
    if (error instanceof RangeError) throw error;
    const copy = copyReadable(value, [], isBrief, createCut());
    return JSON.stringify(copy, createSafeJsonReplacer(), indent);
  }
}

/** The same for those who watch a run: of a picture or another file, it tells only how long it is. */
export function formatBriefJson(value: unknown, indent?: number): string {
  const { toJSON } = Buffer.prototype;
  // This would list all the bytes before anybody could leave them out.
  Buffer.prototype.toJSON = function () {
    return this.length > MOST_BYTES_IN_BRIEF ? (this as never) : toJSON.call(this);
  };
  try {
    return formatSafeJson(value, indent, true);
  } finally {
    Buffer.prototype.toJSON = toJSON;
  }
}

/**
 * Lets `JSON.stringify` write any value that a workflow may have produced: what has no JSON form
 * becomes a text that names it. A replacer remembers where it stands; use a fresh one for each text.
 */
export function createSafeJsonReplacer(
  isBrief = false,
): (this: unknown, key: string, value: unknown) => unknown {
  /** The objects from the root down to the one that holds the current key. */
  const ancestors: unknown[] = [];
  const cut = createCut();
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
        const mark = cut(value, ancestors);
        if (mark) return mark;
        const shown = showMembers(value, isBrief);
        ancestors.push(value);
        if (shown !== value) ancestors.push(shown);
        return shown;
      }
      default:
        return value;
    }
  };
}

/**
 * Tells what stands for an object in place of its members. Within itself, that is "[Circular]". But where objects
 * lead to each other, as the pages of a document do that know it, writing each along every path would fill any text:
 * after many repetitions, one that leads to a circle is "[Repeated]". All else is always written.
 */
function createCut(): (value: object, ancestors: unknown[]) => string | undefined {
  /** What has led to a circle when it was written. */
  const circling = new Set<unknown>();
  let repetitions = 0;
  return (value, ancestors) => {
    const isWithinItself = ancestors.includes(value);
    if (!isWithinItself && !circling.has(value)) return undefined;
    // Whatever holds one that is known is known, too.
    const known = ancestors.findLastIndex((ancestor) => circling.has(ancestor));
    for (const ancestor of ancestors.slice(known + 1)) circling.add(ancestor);
    if (isWithinItself) return "[Circular]";
    repetitions += 1;
    return repetitions > MOST_REPETITIONS ? "[Repeated]" : undefined;
  };
}

/** What JSON would leave out: the members of a set or a map, and the message of an error. */
function showMembers(value: object, isBrief: boolean): unknown {
  try {
    if (isBrief && value instanceof Uint8Array && value.length > MOST_BYTES_IN_BRIEF) {
      return `[Buffer, ${value.length} bytes]`;
    }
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
function copyReadable(
  value: unknown,
  ancestors: unknown[],
  isBrief: boolean,
  cut: ReturnType<typeof createCut>,
): unknown {
  if (typeof value !== "object" || value === null) return value;
  const mark = cut(value, ancestors);
  if (mark) return mark;
  const path = [...ancestors, value];
  try {
    const plain = "toJSON" in value && typeof value.toJSON === "function" ? value.toJSON() : value;
    if (typeof plain !== "object" || plain === null) return plain;
    const shown = showMembers(plain, isBrief);
    if (typeof shown !== "object" || shown === null) return shown;
    if (Array.isArray(shown)) return shown.map((item) => copyReadable(item, path, isBrief, cut));
    return Object.fromEntries(
      Object.entries(copyReadableFields(shown)).map(([key, member]) => [
        key,
        copyReadable(member, path, isBrief, cut),
      ]),
    );
  } catch (error) {
    return describeUnreadable(error);
  }
}
