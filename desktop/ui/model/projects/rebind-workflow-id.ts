import { looksLikeJson, tryParseJson } from "@orvanta/shared/json";

/**
 * The value with every `workflowId` moved that names the old id, at any depth and also in texts that
 * hold JSON, as the arguments of a run do. What names no old id stays as it is, to the last blank.
 */
export function rebindManagedFileWorkflowId<T>(value: T, oldId: string, newId: string): T {
  const rebind = (current: unknown): unknown => {
    if (typeof current === "string") {
      const content = looksLikeJson(current) ? tryParseJson(current) : undefined;
      const moved = rebind(content);
      return moved === content ? current : JSON.stringify(moved);
    }
    if (typeof current !== "object" || current === null) return current;
    const fields = Object.entries(current).map(([name, content]): [string, unknown, boolean] => {
      const moved = name === "workflowId" && content === oldId ? newId : rebind(content);
      return [name, moved, moved !== content];
    });
    if (!fields.some(([, , hasMoved]) => hasMoved)) return current;
    return Array.isArray(current)
      ? fields.map(([, content]) => content)
      : Object.fromEntries(fields.map(([name, content]) => [name, content]));
  };
  return oldId === newId ? value : (rebind(value) as T);
}
