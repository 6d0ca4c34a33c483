import type { WorkflowStructureInspection, WorkflowStructureNodeDefinition } from "orvanta";

/** What the calls of a workflow refer to. */
export type DiagramDefinitions = WorkflowStructureInspection["definitions"];

export function readDefinition(
  { nodes }: DiagramDefinitions,
  { nodeId }: { nodeId: string },
): WorkflowStructureNodeDefinition | undefined {
  return Object.hasOwn(nodes, nodeId) ? nodes[nodeId] : undefined;
}
