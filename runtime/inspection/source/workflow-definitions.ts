/*
 * Records the name of each workflow that a module defines at its top level, under a key made from
 * the file path and the name that the module binds it to.
 */
import { isExportAssignment, isObjectLiteralExpression, type CallExpression } from "typescript/ast";
import { createWorkflowDefinitionKey } from "../analysis.ts";
import type { SourceContext } from "./context.ts";
import { isAtTopLevel } from "./scopes.ts";
import {
  readAssignedVariableName,
  readText,
  seeThroughWrappers,
  unwrapExpression,
} from "./syntax.ts";

/** The name under which a module knows a workflow that it defines. */
export function readWorkflowBindingName(definition: CallExpression): string | undefined {
  const variable = readAssignedVariableName(definition);
  if (variable !== undefined) return variable;
  const { parent } = seeThroughWrappers(definition);
  // `export default` binds the name "default"; `export =` and a call that is bound to nothing give
  // undefined, and the workflow is then not recorded.
  return isExportAssignment(parent) && !parent.isExportEquals ? "default" : undefined;
}

export function collectWorkflowDefinition(
  context: SourceContext,
  definition: CallExpression,
): void {
  const bindingName = isAtTopLevel(definition) ? readWorkflowBindingName(definition) : undefined;
  if (bindingName === undefined) return;
  const [argument] = definition.arguments;
  const options = argument && unwrapExpression(argument);
  // Only options written out in the call are read. If a constant holds them, the binding name
  // serves as the workflow's name.
  const name =
    options && isObjectLiteralExpression(options) ? readText(options, "name") : undefined;
  context.analysis.workflowDefinitions.set(
    createWorkflowDefinitionKey(context.filePath, bindingName),
    name ?? bindingName,
  );
}
