import { tryParseJson } from "@orvanta/shared/json";

/** The key under which something is kept for one entrypoint of a project. */
export function createWorkflowEntrypointScopeKey(
  workflowId: string,
  resolvedTarget: string,
  entrypointId: string,
): string {
  return JSON.stringify([workflowId, resolvedTarget, entrypointId].map((text) => text.trim()));
}

/** The project of such a key. What belongs to none of its entrypoints is kept under the project's id alone. */
export function readScopeWorkflowId(key: string): string {
  return readScope(key)[0]!;
}

/** What is kept under such keys, for a project that goes on under another id. It wins over what is there already. */
export function rebindEntrypointScopes<Value>(
  values: Record<string, Value>,
  oldId: string,
  newId: string,
  join = (_there: Value, moved: Value) => moved,
): Record<string, Value> {
  const isMoved = ([key]: [string, Value]) => readScopeWorkflowId(key) === oldId;
  const entries = Object.entries(values);
  const rebound = Object.fromEntries(entries.filter((entry) => !isMoved(entry)));
  for (const [key, moved] of entries.filter(isMoved)) {
    const [, ...rest] = readScope(key);
    const newKey = rest.length > 0 ? JSON.stringify([newId, ...rest]) : newId;
    const there = rebound[newKey];
    rebound[newKey] = there ? join(there, moved) : moved;
  }
  return rebound;
}

function readScope(key: string): string[] {
  const scope = tryParseJson(key);
  return Array.isArray(scope) && scope.length > 0 ? scope.map(String) : [key];
}

/** Whether it is kept for a version on the server. What lies on this machine is "dev". */
export function isServerScopeKey(key: string): boolean {
  const [, target] = readScope(key);
  return target !== undefined && target !== "dev";
}

/** The entrypoint for which it is kept, if that lies on this machine. */
export function readLocalEntrypoint(
  key: string,
): { projectId: string; entrypointId: string } | undefined {
  const [projectId, target, entrypointId] = readScope(key);
  return target === "dev" ? { projectId: projectId!, entrypointId: entrypointId! } : undefined;
}
