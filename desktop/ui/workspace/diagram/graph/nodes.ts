/** The nodes of a diagram as the workflow's source tells of them, before any run. */
import { i18n } from "@orvanta/shared/i18n";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureLoopItem,
  WorkflowStructureNodeItem,
} from "orvanta";
import {
  createDiagramExecutionStaticDetails,
  createDiagramProviderStaticDetails,
  readDefinition,
  type DiagramDefinitions,
} from "../details/index.ts";
import {
  createDiagramBranchPathInfo,
  createDiagramDecisionNodeInfo,
  createDiagramExecutionNodeInfo,
  createDiagramLoopNodeInfo,
  createDiagramProviderNodeInfo,
  readBranchTexts,
  readCallTexts,
  readDiagramProviderLabel,
  readLoopTexts,
  readPathTexts,
  readStructureCallKey,
  type DiagramBranch,
} from "../texts/index.ts";
import type { DiagramNode, DiagramNodeKind } from "./types.ts";

/** A node that has no place yet. */
export type UnplacedNode = Omit<DiagramNode, "x" | "y">;

/**
 * Standard names that are drawn in a way of their own. A name that is missing here gets the plain
 * kind "node".
 */
const KINDS: Record<string, DiagramNodeKind> = {
  input: "input-node",
  output: "output-node",
  llm: "llm-node",
  "llm-stream": "llm-node",
  "question-classifier": "classifier-node",
  "run-if": "run-if-node",
  "run-for": "loop-node",
  "run-while": "loop-node",
};

function readDiagramNodeKind(standardName?: string): DiagramNodeKind {
  // `Object.hasOwn` keeps names that each object inherits, such as "constructor", from being taken
  // for an entry. An undefined or empty name also ends as "node".
  return (standardName && Object.hasOwn(KINDS, standardName) && KINDS[standardName]) || "node";
}

/** What every node that stands for a call tells, whatever it is called. */
function readCall(definitions: DiagramDefinitions, item: WorkflowStructureNodeItem) {
  // The name on the item itself goes first; the definition is only asked where the item has none.
  // The kind follows from the result, so both sources lead to the same drawing.
  const standardName = item.standardName ?? readDefinition(definitions, item)?.standardName;
  const staticDetails = createDiagramExecutionStaticDetails(definitions, item);
  return {
    standardName,
    staticDetails,
    kind: readDiagramNodeKind(standardName),
    callKey: readStructureCallKey(item.location),
  };
}

export function createDiagramExecutionNode(
  definitions: DiagramDefinitions,
  item: WorkflowStructureNodeItem,
): UnplacedNode {
  // The definition may be undefined, and is passed on as such to the texts and the info.
  const definition = readDefinition(definitions, item);
  return {
    id: item.callId,
    ...readCall(definitions, item),
    ...readCallTexts(item, definition),
    info: createDiagramExecutionNodeInfo(item, definition),
  };
}

/** The node above a call that tells which model provider it uses; none where it uses none. */
export function createDiagramProviderNode(
  definitions: DiagramDefinitions,
  item: WorkflowStructureNodeItem,
): UnplacedNode | undefined {
  // Only an undefined label means that there is no provider node, so callers have to expect that
  // nothing comes back.
  const provider = readDiagramProviderLabel(readDefinition(definitions, item));
  if (provider === undefined) return undefined;
  // The suffix keeps this id apart from that of the call's own node, which is the bare `callId`.
  // Both nodes carry the same `callKey`, as they stand for one place in the source.
  return {
    id: `${item.callId}-provider`,
    kind: "provider-node",
    label: i18n.t("providerNodeLabel"),
    detail: provider,
    callKey: readStructureCallKey(item.location),
    info: createDiagramProviderNodeInfo(item, provider),
    staticDetails: createDiagramProviderStaticDetails(definitions, item),
  };
}

export function createDiagramBranchNode(
  definitions: DiagramDefinitions,
  item: WorkflowStructureBranchItem,
): UnplacedNode {
  // An `if` is no call, so its node has the kind "branch" and gets neither `standardName`,
  // `staticDetails` nor `callKey` from `readCall`. The other branches take all of these from their
  // decision.
  const call = item.source === "if" ? undefined : item.decision;
  return {
    id: item.branchId,
    ...(call ? readCall(definitions, call) : { kind: "branch" }),
    ...readBranchTexts(item, call && readDefinition(definitions, call)),
    info: createDiagramDecisionNodeInfo(item),
  };
}

/**
 * A path has no id in the structure, so the caller hands one in. It has to be unique in the graph
 * and the one under which the path's status is kept.
 */
export function createDiagramPathNode(id: string, path: DiagramBranch): UnplacedNode {
  return {
    id,
    kind: "branch-path",
    ...readPathTexts(path),
    info: createDiagramBranchPathInfo(path),
  };
}

export function createDiagramLoopNode(
  definitions: DiagramDefinitions,
  item: WorkflowStructureLoopItem,
): UnplacedNode {
  // `kind` stands after the spread of `readCall` on purpose: the later property wins, so a loop
  // stays a "loop-node" even if the standard name of its decision is unknown or missing.
  return {
    id: item.loopId,
    ...readCall(definitions, item.decision),
    kind: "loop-node",
    ...readLoopTexts(item, readDefinition(definitions, item.decision)),
    info: createDiagramLoopNodeInfo(item),
  };
}
