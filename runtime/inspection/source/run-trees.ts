/*
 * Finds `run` methods and describes what those of workflows do. `isRunMethod` accepts the method
 * of any object or class, and `describeRunTree` then narrows this to objects passed to
 * `workflow.defineWorkflow`. The children come from `describeBody`, which advances the numbering
 * in the context, so describing the same method twice gives its items other numbers.
 */
import {
  isCallExpression,
  isIdentifier,
  isMethodDeclaration,
  isObjectLiteralExpression,
  type CallExpression,
  type MethodDeclaration,
  type Node,
} from "typescript/ast";
import { createWorkflowDefinitionKey, type WorkflowStructureRunTree } from "../analysis.ts";
import { createLocation, type SourceContext } from "./context.ts";
import { describeBody } from "./run-calls.ts";
import { readWorkflowApiName, seeThroughWrappers } from "./syntax.ts";
import { readWorkflowBindingName } from "./workflow-definitions.ts";

export function isRunMethod(node: Node): node is MethodDeclaration {
  return isMethodDeclaration(node) && isIdentifier(node.name) && node.name.text === "run";
}

/** The input of a workflow, branch or loop goes by the name of its `run` method's first parameter. */
export function collectWorkflowInputName(context: SourceContext, run: MethodDeclaration): void {
  const name = run.parameters[0]?.name;
  // A destructured parameter, as in `run({ city })`, has no single name and adds nothing.
  if (name && isIdentifier(name)) context.workflowInputs.add(name.text);
}

/** The tree of a workflow's `run` method; other objects' methods have none. */
export function describeRunTree(
  context: SourceContext,
  run: MethodDeclaration,
): WorkflowStructureRunTree | undefined {
  const definition = readDefinitionOfRun(run);
  if (!definition || !run.body) return undefined;
  const workflowRef = readWorkflowBindingName(definition);
  return {
    kind: "workflow-run",
    workflowRef,
    workflowKey:
      workflowRef === undefined
        ? undefined
        : createWorkflowDefinitionKey(context.filePath, workflowRef),
    location: createLocation(context, run),
    children: describeBody(context, run.body),
  };
}

function readDefinitionOfRun(run: MethodDeclaration): CallExpression | undefined {
  if (!isObjectLiteralExpression(run.parent)) return undefined;
  // In `defineWorkflow({ ... } as Flow)` the object's parent is the type annotation, so the climb
  // to the outermost wrapper comes first; only that one has the call as its parent.
  const argument = seeThroughWrappers(run.parent);
  const call = argument.parent;
  return isCallExpression(call) &&
    call.expression !== argument &&
    readWorkflowApiName(call) === "defineWorkflow"
    ? call
    : undefined;
}
