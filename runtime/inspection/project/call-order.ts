/** Run calls are numbered in each file; in a project of several files the later ones count on. */
import type {
  WorkflowStructureCallArgument,
  WorkflowStructureReference,
  WorkflowStructureValue,
} from "../types.ts";
import type { WorkflowSourceTreeItem, WorkflowStructureRunTree } from "../analysis.ts";

/**
 * The offset is the number of run calls in the files before this one: after a file with 3 calls,
 * call 1 becomes 4. With offset 0 the same object comes back; otherwise changed parts are copied
 * and the given tree stays as it was.
 */
export function offsetWorkflowStructureTreeCallOrder(
  tree: WorkflowStructureRunTree,
  offset: number,
): WorkflowStructureRunTree {
  return offset === 0 ? tree : { ...tree, children: offsetItems(tree.children, offset) };
}

function offsetItems(items: WorkflowSourceTreeItem[], offset: number): WorkflowSourceTreeItem[] {
  return items.map((item) => offsetItem(item, offset));
}

function offsetItem(item: WorkflowSourceTreeItem, offset: number): WorkflowSourceTreeItem {
  // A condition is no call and has no number of its own; just the calls within its branches move.
  if (item.kind === "if") return { ...item, branches: offsetChildren(item.branches, offset) };
  const callOrder = item.callOrder + offset;
  const call = {
    callOrder,
    arguments: item.arguments.map((argument): WorkflowStructureCallArgument => ({
      ...argument,
      value: offsetReference(argument.value, offset),
    })),
    input: offsetReference(item.input, offset),
    output: offsetReference(item.output, offset),
  };
  if (item.kind === "call") return { ...item, ...call };
  // The id is derived from the number, so it must be rebuilt along with it: call 2 with offset 3
  // becomes `call_5`. Plain calls have already returned above without one.
  const callId = `call_${callOrder}`;
  return item.kind === "loop"
    ? { ...item, ...call, callId, children: offsetItems(item.children, offset) }
    : { ...item, ...call, callId, branches: offsetChildren(item.branches, offset) };
}

function offsetChildren<Branch extends { children: WorkflowSourceTreeItem[] }>(
  branches: Branch[],
  offset: number,
): Branch[] {
  return branches.map((branch) => ({
    ...branch,
    children: offsetItems(branch.children, offset),
  }));
}

function offsetReference<Value extends WorkflowStructureReference | WorkflowStructureValue>(
  value: Value,
  offset: number,
): Value {
  // References to a call's result move by the same offset as the call, so they keep pointing at
  // it. Values that name no call are handed back unchanged.
  return "callOrder" in value ? { ...value, callOrder: value.callOrder + offset } : value;
}
