/** What a run call says on its own: what it runs, with what input, and where the result goes. */
import type { CallExpression, Expression } from "typescript/ast";
import type { WorkflowStructureCallArgument, WorkflowStructureRunCallee } from "../types.ts";
import type { WorkflowStructureCall } from "../analysis.ts";
import { createLocation, readSource, type SourceContext } from "./context.ts";
import {
  describeInputRef,
  describeNodeRef,
  describeOutputRef,
  describeWorkflowRef,
} from "./references.ts";
import { readWorkflowApiName } from "./syntax.ts";
import { describeStaticArgument } from "./values.ts";

/** The name under which each callee stands in trees; node and workflow calls have a node's own. */
export const STEP_NAMES = {
  runNode: undefined,
  runStreamNode: undefined,
  runWorkflow: undefined,
  runIf: "run-if",
  runFor: "run-for",
  runWhile: "run-while",
} as const satisfies Record<WorkflowStructureRunCallee, string | undefined>;

/**
 * Narrows the API name of a call to one of the keys of STEP_NAMES. The test asks for the key and
 * not for its value, because runNode, runStreamNode and runWorkflow are known callees whose value
 * is undefined. Own keys only, so an inherited name such as toString is no callee.
 */
export function readRunCallee(call: CallExpression): WorkflowStructureRunCallee | undefined {
  const name = readWorkflowApiName(call);
  return name !== undefined && Object.hasOwn(STEP_NAMES, name)
    ? (name as WorkflowStructureRunCallee)
    : undefined;
}

export function describeRunCall(
  context: SourceContext,
  node: CallExpression,
  callee: WorkflowStructureRunCallee,
  order: number,
): WorkflowStructureCall {
  const step = STEP_NAMES[callee];
  const [target] = node.arguments;
  // A step has no target to take an id from, so a runIf gets "run-if" as id and as standard name.
  // Two such calls share that id, and only their order tells them apart.
  const { id, standardName } = step
    ? { id: step, standardName: step }
    : callee === "runWorkflow"
      ? describeWorkflowRef(context, target)
      : describeNodeRef(context, target);
  // Steps take their input first; node and workflow calls take it second, after the target.
  const inputPosition = step ? 0 : 1;
  const input = describeInputRef(context, node.arguments[inputPosition]);

  const describeArgument = (
    argument: Expression,
    position: number,
  ): WorkflowStructureCallArgument => {
    if (step && position !== inputPosition) {
      return describeStaticArgument(context, argument, position);
    }
    const source = readSource(context, argument);
    if (position === inputPosition) return { position, source, value: input };
    if (position > 0) return { position, source, value: describeInputRef(context, argument) };
    // Only the target of a node or workflow call gets here: for steps, position 0 is the input and
    // has returned above. With order 3, runNode(search, query) links its first argument to node
    // "search" and callOrder 3.
    const value = { kind: "node", nodeId: id, standardName, callOrder: order } as const;
    return { position, source, value };
  };
  return {
    order,
    callee,
    nodeRef: id,
    standardName,
    location: createLocation(context, node),
    arguments: Array.from(node.arguments, describeArgument),
    input,
    output: describeOutputRef(node),
  };
}
