import type { WorkflowProjectType } from "@orvanta/shared/project-types";

/** Project types by built-in id. They hold over what the files of a built-in project declare. */
const builtinProjectTypes = new Map<string, WorkflowProjectType>();

/** The catalog of built-in projects calls this once, when it loads. */
export function configureBuiltinProjectRegistrationTypes(
  entries: readonly { builtinId: string; projectType: WorkflowProjectType }[],
): void {
  builtinProjectTypes.clear();
  for (const entry of entries) setBuiltinProjectType(entry.builtinId, entry.projectType);
}

export function setBuiltinProjectType(builtinId: string, projectType: WorkflowProjectType): void {
  builtinProjectTypes.set(builtinId, projectType);
}

export function findBuiltinProjectType(project: {
  origin?: unknown;
  builtinId?: unknown;
}): WorkflowProjectType | undefined {
  const { origin, builtinId } = project;
  return origin === "builtin" && typeof builtinId === "string"
    ? builtinProjectTypes.get(builtinId)
    : undefined;
}
