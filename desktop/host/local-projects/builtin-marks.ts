import { state, type BuiltinProjectMarks } from "./state.ts";

/** The catalog of built-in projects calls this once, when it loads. */
export function configureBuiltinProjectRegistrationTypes(
  entries: readonly BuiltinProjectMarks[],
): void {
  state.builtinProjects.clear();
  for (const entry of entries) setBuiltinProjectMarks(entry);
}

export function setBuiltinProjectMarks(entry: BuiltinProjectMarks): void {
  state.builtinProjects.set(entry.builtinId, entry);
}

/** Whether a package id belongs to the catalog, whose next version would replace any project that has it. */
export function isBuiltinWorkflowId(packageId: string): boolean {
  return state.builtinProjects.values().some(({ workflowId }) => workflowId === packageId);
}

/** Nothing for a project of the user's. */
export function findBuiltinProjectMarks(project: {
  origin?: unknown;
  builtinId?: unknown;
}): BuiltinProjectMarks | undefined {
  const { origin, builtinId } = project;
  return origin === "builtin" && typeof builtinId === "string"
    ? state.builtinProjects.get(builtinId)
    : undefined;
}
