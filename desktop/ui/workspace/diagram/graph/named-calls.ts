/** Steps are known by their names, in the workflow's source as in a report. */
import type { WorkflowStructureNodeItem, WorkflowStructureTreeItem } from "orvanta";
import type { RunNodeReport } from "../../../model/runs/index.ts";
import { readDefinition, type DiagramDefinitions } from "../details/index.ts";
import { readStructureLiteralString, readStructureObjectProperty } from "../texts/index.ts";

/** How the runtime calls what has no name. */
const DEFAULT_NAMES = {
  "run-if": "Run if",
  "run-for": "Run for",
  "run-while": "Run while",
  createDetailsOutputNode: "Details Output",
};

/** Whether the execution is one of the steps, or of those inside them, as far as names tell. One is left out. */
export function hasCallOf(
  items: WorkflowStructureTreeItem[],
  execution: RunNodeReport,
  definitions: DiagramDefinitions,
  except?: WorkflowStructureTreeItem,
): boolean {
  // An item that is `except` is passed over together with the steps inside it, since the test for
  // identity comes before the descent. The same `except` goes down with each call, so it is found
  // at any depth. An empty list answers false.
  return items.some(
    (item) =>
      item !== except &&
      (isCallOf(item, execution, definitions) ||
        listInnerSteps(item).some((steps) => hasCallOf(steps, execution, definitions, except))),
  );
}

/**
 * Gives one list for each path of a branch and a single list for a loop or sequence. A branch's or
 * loop's own call is not in them: `isCallOf` compares that with the item itself.
 */
function listInnerSteps(item: WorkflowStructureTreeItem): WorkflowStructureTreeItem[][] {
  if (item.kind === "node") return [];
  return item.kind === "branch" ? item.branches.map(({ children }) => children) : [item.children];
}

export function isCallOf(
  item: WorkflowStructureTreeItem,
  execution: RunNodeReport,
  definitions: DiagramDefinitions,
): boolean {
  switch (item.kind) {
    case "node":
      return isNodeCallOf(item, execution, definitions);
    case "loop":
      // A loop without a label is looked for under the default title, so an unlabelled `run-for`
      // fits an execution named "run-for" with the title "Run for".
      return isNamed(execution, item.source, item.label ?? DEFAULT_NAMES[item.source]);
    case "branch":
      // A plain `if` has no execution that could be compared, so only the steps on its paths can
      // fit.
      if (item.source === "if") return false;
      return item.source === "run-if"
        ? isNamed(execution, item.source, item.condition ?? DEFAULT_NAMES[item.source])
        : isNodeCallOf(item.decision, execution, definitions);
    case "sequence":
      return false;
  }
}

function isNamed(execution: RunNodeReport, standardName: string, name: string): boolean {
  return execution.name === standardName && execution.metadata?.title === name;
}

function isNodeCallOf(
  call: WorkflowStructureNodeItem,
  execution: RunNodeReport,
  definitions: DiagramDefinitions,
): boolean {
  const { standardName, callee } = call;
  // The kind of node has to agree before any title counts; this also narrows what the
  // `runWorkflow` answer below lets through.
  if (standardName !== execution.name) return false;
  // Only the other workflow's own source tells its name.
  if (callee === "runWorkflow") return true;
  const definition = readDefinition(definitions, call);
  // Without a definition there are no names to compare, and the step counts as not fitting.
  if (!definition) return false;
  const { options, factory, configuredName } = definition;
  const metadata = readStructureObjectProperty(options, "metadata");
  const names = [
    configuredName,
    readStructureLiteralString(readStructureObjectProperty(options, "title")),
    readStructureLiteralString(readStructureObjectProperty(metadata, "title")),
    factory === "createDetailsOutputNode" ? DEFAULT_NAMES[factory] : undefined,
  ];
  // Names that the source doesn't give have to be dropped first. An execution without a title
  // would otherwise equal an undefined name, and the step would fit it by mistake.
  return names.some((name) => name !== undefined && isNamed(execution, standardName, name));
}
