import type { WorkflowProjectType } from "@orvanta/shared/project-types";

/** What the catalog of built-in projects says of one. It holds over what the project's own files declare. */
interface BuiltinProjectMarks {
  builtinId: string;
  projectType: WorkflowProjectType;
  requiresLogin?: boolean;
}

const builtinProjects = new Map<string, BuiltinProjectMarks>();

/** The catalog of built-in projects calls this once, when it loads. */
export function configureBuiltinProjectRegistrationTypes(
  entries: readonly BuiltinProjectMarks[],
): void {
  builtinProjects.clear();
  for (const entry of entries) setBuiltinProjectMarks(entry);
}

export function setBuiltinProjectMarks(entry: BuiltinProjectMarks): void {
  builtinProjects.set(entry.builtinId, entry);
}

/** Nothing for a project of the user's. */
export function findBuiltinProjectMarks(project: {
  origin?: unknown;
  builtinId?: unknown;
}): BuiltinProjectMarks | undefined {
  const { origin, builtinId } = project;
  return origin === "builtin" && typeof builtinId === "string"
    ? builtinProjects.get(builtinId)
    : undefined;
}
