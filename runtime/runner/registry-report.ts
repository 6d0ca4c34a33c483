import { readFilledString } from "@orvanta/shared/json";
import type { WorkflowRegistryEntry } from "../core/executor/index.ts";
import { createWorkflowNodeMetadata } from "../core/nodes/index.ts";
import type { WorkflowRegistryReport } from "../core/report/index.ts";

/** The named nodes of an execution, as its report lists them. */
export function createRegistryReport(
  registry: WorkflowRegistryEntry[] = [],
): WorkflowRegistryReport[] {
  return registry.map(({ name, node, metadata }) => {
    const standardName = readFilledString(node.standardName);
    return {
      name,
      standardName,
      metadata: createWorkflowNodeMetadata(metadata ?? { ...node.metadata }, {
        type: standardName ?? name,
        title: readFilledString(node.name) ?? name,
      }),
    };
  });
}
