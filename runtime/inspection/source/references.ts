/** Where a run call takes its node and input from, and where its result goes. */
import {
  isAwaitExpression,
  isIdentifier,
  isReturnStatement,
  type CallExpression,
  type Expression,
  type Node,
} from "typescript/ast";
import type { WorkflowStructureReference } from "../types.ts";
import { readSource, type SourceContext } from "./context.ts";
import { readAssignedVariableName } from "./syntax.ts";
import { evaluateExpression } from "./values.ts";

interface NodeReference {
  id: string;
  standardName?: string;
}

/**
 * The standard name is known only for identifiers that collectNode has already stored in the
 * context. Any other expression is its own id, as source text.
 */
export function describeNodeRef(
  context: SourceContext,
  argument: Expression | undefined,
): NodeReference {
  if (!argument) return { id: "unknown" };
  if (!isIdentifier(argument)) return { id: readSource(context, argument) };
  return { id: argument.text, standardName: context.standardNames.get(argument.text) };
}

export function describeWorkflowRef(
  context: SourceContext,
  argument: Expression | undefined,
): NodeReference {
  const id = argument ? readSource(context, argument) : "unknown-workflow";
  return { id, standardName: "run-workflow" };
}

export function describeInputRef(
  context: SourceContext,
  argument: Expression | undefined,
): WorkflowStructureReference {
  if (!argument) return { kind: "expression", source: "undefined" };
  if (!isIdentifier(argument)) {
    return { kind: "value", value: evaluateExpression(context, argument) };
  }
  const name = argument.text;
  // A variable that holds an earlier output goes before the other two kinds, so the reference
  // leads back to what is stored for it. A name found in neither collection stays a plain
  // variable.
  return (
    context.outputVariables.get(name) ?? {
      kind: context.workflowInputs.has(name) ? "workflow-input" : "variable",
      name,
    }
  );
}

export function describeOutputRef(call: CallExpression): WorkflowStructureReference {
  return describeUsedOutputRef(call) ?? { kind: "expression", source: "unused" };
}

/** Nothing when the result is neither given a name nor returned. */
export function describeUsedOutputRef(
  call: CallExpression,
): WorkflowStructureReference | undefined {
  // A name goes before a return, so the second check only sees calls without one.
  const name = readAssignedVariableName(call);
  if (name !== undefined) return { kind: "variable", name };
  // In return await workflow.runNode(...), the parent of the call is the await, and only its
  // parent is the return. Without this step such a result would count as unused.
  const result: Node = isAwaitExpression(call.parent) ? call.parent : call;
  return isReturnStatement(result.parent) ? { kind: "workflow-output" } : undefined;
}
