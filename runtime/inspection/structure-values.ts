import type { WorkflowStructureNodeDefinition, WorkflowStructureValue } from "./types.ts";

/** The value that a variable stands for, where its constant is known. */
export function resolveStructureValue(
  value: WorkflowStructureValue | undefined,
): WorkflowStructureValue | undefined {
  let resolved = value;
  while (resolved?.kind === "variable" && resolved.resolved) resolved = resolved.resolved;
  return resolved;
}

/** An option of a node. Options that a constant holds are not followed, only what stands in them. */
export function resolveNodeOption(
  { options }: WorkflowStructureNodeDefinition,
  name: string,
): WorkflowStructureValue | undefined {
  return options.kind === "object" ? resolveMember(options, name) : undefined;
}

function resolveMember(
  object: WorkflowStructureValue | undefined,
  name: string,
): WorkflowStructureValue | undefined {
  const resolved = resolveStructureValue(object);
  return resolved?.kind === "object" ? resolveStructureValue(resolved.value[name]) : undefined;
}

export function resolveTextMember(
  object: WorkflowStructureValue | undefined,
  name: string,
): string | undefined {
  const member = resolveMember(object, name);
  return member?.kind === "literal" && typeof member.value === "string" ? member.value : undefined;
}
