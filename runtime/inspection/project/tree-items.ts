/** Turns the trees of the analysed sources into the form that readers of a structure get. */
import type {
  SourceIfBranch,
  WorkflowSourceTreeItem,
  WorkflowStructureRunTree,
} from "../analysis.ts";
import {
  resolveNodeOption,
  resolveStructureValue,
  resolveTextMember,
} from "../structure-values.ts";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureNodeDefinition,
  WorkflowStructureNodeItem,
  WorkflowStructureSequence,
  WorkflowStructureTreeItem,
} from "../types.ts";

type NodesById = ReadonlyMap<string, WorkflowStructureNodeDefinition>;

/**
 * Joins the children of all given trees into one flat sequence, in the order of the trees; where
 * one ends and the next begins is no longer visible. The location is that of the first tree. No
 * trees give an empty sequence without a location.
 */
export function createWorkflowStructureExecution(
  trees: WorkflowStructureRunTree[],
  nodesById: NodesById,
): WorkflowStructureSequence {
  return {
    kind: "sequence",
    location: trees[0]?.location,
    children: convertItems(
      trees.flatMap(({ children }) => children),
      nodesById,
    ),
  };
}

/**
 * Closes the recursion: loops and branches hand their children back to this function, so nesting
 * of any depth is converted in the same way and siblings keep their order.
 */
function convertItems(
  items: WorkflowSourceTreeItem[],
  nodesById: NodesById,
): WorkflowStructureTreeItem[] {
  return items.map((item) => convertWorkflowStructureTreeItem(item, nodesById));
}

export function convertWorkflowStructureTreeItem(
  item: WorkflowSourceTreeItem,
  nodesById: NodesById,
): WorkflowStructureTreeItem {
  // Two counters feed the ids: order numbers the tree items, callOrder the calls. An if makes no
  // call, so its id comes from order: 4 gives "branch_4". A run-if with callOrder 2 becomes
  // "run_if_2", and its decision "call_2".
  const { order, location } = item;
  switch (item.kind) {
    case "call": {
      const node = createNodeItem(item, item.callee, item.nodeRef, item.standardName);
      // The node is built first because the classifier branch carries it as its decision; for
      // every other call the node itself is the result.
      return createQuestionClassifierBranchItem(node, nodesById) ?? node;
    }
    case "if":
      return {
        kind: "branch",
        source: "if",
        order,
        branchId: `branch_${order}`,
        condition: item.condition,
        location,
        branches: convertBranches(item.branches, nodesById),
      };
    case "run-if":
      return {
        kind: "branch",
        source: "run-if",
        order,
        branchId: `run_if_${item.callOrder}`,
        condition: item.label,
        decision: createNodeItem(item, "runIf", "run-if", "run-if"),
        location,
        branches: convertBranches(item.branches, nodesById),
      };
    case "loop": {
      const { source } = item;
      // The same source serves as node id and standard name of the decision, as the loop has no
      // node definition of its own to take them from.
      const callee = source === "run-for" ? "runFor" : "runWhile";
      return {
        kind: "loop",
        source,
        order,
        loopId: `loop_${item.callOrder}`,
        label: item.label,
        condition: item.condition,
        items: item.items,
        maxIterations: item.maxIterations,
        decision: createNodeItem(item, callee, source, source),
        location,
        children: convertItems(item.children, nodesById),
      };
    }
  }
}

function convertBranches<Branch extends SourceIfBranch>(branches: Branch[], nodesById: NodesById) {
  // The spread keeps whatever else a kind of branch carries. The children must come after it, or
  // the unconverted ones would overwrite them.
  return branches.map((branch) => ({
    ...branch,
    children: convertItems(branch.children, nodesById),
  }));
}

/**
 * An if is excluded by type, since it has no callOrder, arguments, input or output to copy.
 */
function createNodeItem(
  item: Exclude<WorkflowSourceTreeItem, { kind: "if" }>,
  callee: WorkflowStructureNodeItem["callee"],
  nodeId: string,
  standardName: string | undefined,
): WorkflowStructureNodeItem {
  return {
    kind: "node",
    order: item.order,
    callId: `call_${item.callOrder}`,
    callOrder: item.callOrder,
    callee,
    nodeId,
    standardName,
    location: item.location,
    arguments: item.arguments,
    input: item.input,
    output: item.output,
  };
}

/** A question classifier leads to one of its categories; one without static ones stays a node. */
function createQuestionClassifierBranchItem(
  decision: WorkflowStructureNodeItem,
  nodesById: NodesById,
): WorkflowStructureBranchItem | undefined {
  // A node id without a known definition ends here too, and the call stays a plain node.
  const definition = nodesById.get(decision.nodeId);
  if (definition?.standardName !== "question-classifier") return undefined;
  const categories = readQuestionClassifierCategories(definition);
  if (categories.length === 0) return undefined;

  const { order, location, output } = decision;
  // Conditions can only be written when the result is held in a variable: with "topic" and the
  // category "Billing" the case reads topic === "Billing". JSON.stringify escapes quotes within a
  // name. The cases have no children; what follows the call stays beside the branch in the
  // sequence.
  const variable = output.kind === "variable" ? output.name : undefined;
  return {
    kind: "branch",
    source: "question-classifier",
    order,
    branchId: `branch_${order}`,
    condition: variable,
    decision,
    location,
    branches: categories.map(({ name, description }) => ({
      kind: "case",
      value: name,
      label: name,
      description,
      condition: variable === undefined ? undefined : `${variable} === ${JSON.stringify(name)}`,
      location,
      children: [],
    })),
  };
}

function readQuestionClassifierCategories(classifier: WorkflowStructureNodeDefinition) {
  const list = resolveNodeOption(classifier, "categories");
  if (list?.kind !== "array") return [];
  // A category counts only when both texts can be read from the source. The others are dropped one
  // by one, so three categories with one computed name give two cases.
  return list.value.flatMap((element) => {
    const category = resolveStructureValue(element);
    const name = resolveTextMember(category, "name");
    const description = resolveTextMember(category, "description");
    return name === undefined || description === undefined ? [] : [{ name, description }];
  });
}
