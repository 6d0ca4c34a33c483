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
        ancestors.push(value);
        return value;
      }
      default:
        return value;
    }
  };
}
