import type { WorkflowStructureInspection, WorkflowStructureNodeDefinition } from "orvanta";

/** What the calls of a workflow refer to. */
export type DiagramDefinitions = WorkflowStructureInspection["definitions"];

export function readDefinition(
  definitions: DiagramDefinitions,
  { nodeId }: { nodeId: string },
): WorkflowStructureNodeDefinition | undefined {
  const { nodes } = definitions;
  const name = readOwnName(definitions, nodeId);
  return Object.hasOwn(nodes, name) ? nodes[name] : undefined;
}

/** What a constant is called in its own file. */
export function readOwnName({ importedNames = {} }: DiagramDefinitions, name: string): string {
  return (Object.hasOwn(importedNames, name) && importedNames[name]) || name;
}
