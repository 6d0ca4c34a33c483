/** Steps are known by their names, in the workflow's source as in a report. */
import type { WorkflowStructureNodeItem, WorkflowStructureTreeItem } from "orvanta";
import type { RunNodeReport } from "../../../model/runs/index.ts";
import type { DiagramDefinitions } from "../details/index.ts";
import { readStructureLiteralString, readStructureObjectProperty } from "../texts/index.ts";

/** How the runtime calls what has no name. */
const DEFAULT_NAMES = {
  "run-if": "Run if",
  "run-for": "Run for",
  "run-while": "Run while",
  createDetailsOutputNode: "Details Output",
};

/** Whether the execution is one of the steps, or of those inside them, as far as names tell. */
export function hasCallOf(
  items: WorkflowStructureTreeItem[],
  { name, metadata }: RunNodeReport,
  definitions: DiagramDefinitions,
): boolean {
  const title = metadata?.title;

  function isCall({ standardName, callee, nodeId }: WorkflowStructureNodeItem): boolean {
    if (standardName !== name) return false;
    // Only the other workflow's own source tells its name.
    if (callee === "runWorkflow") return true;
    const definition = Object.hasOwn(definitions.nodes, nodeId)
      ? definitions.nodes[nodeId]
      : undefined;
    const { options, factory, configuredName } = definition ?? {};
    const names = [
      configuredName,
      readStructureLiteralString(readStructureObjectProperty(options, "title")),
      readStructureLiteralString(
        readStructureObjectProperty(readStructureObjectProperty(options, "metadata"), "title"),
      ),
      factory === "createDetailsOutputNode" ? DEFAULT_NAMES[factory] : undefined,
    ];
    return title !== undefined && names.includes(title as string);
  }

  function search(children: WorkflowStructureTreeItem[]): boolean {
    return children.some((item) => {
      switch (item.kind) {
        case "node":
          return isCall(item);
        case "loop": {
          const { source, label = DEFAULT_NAMES[source] } = item;
          return (source === name && label === title) || search(item.children);
        }
        case "branch": {
          const { source, condition = DEFAULT_NAMES["run-if"] } = item;
          const isDecision =
            (source === "run-if" && name === source && condition === title) ||
            (source === "question-classifier" && isCall(item.decision));
          return isDecision || item.branches.some((path) => search(path.children));
        }
        case "sequence":
          return search(item.children);
      }
    });
  }
  return search(items);
}
