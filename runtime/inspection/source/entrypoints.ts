/** What a workflow executor offers to run. */
import {
  isArrayLiteralExpression,
  isCallExpression,
  isObjectLiteralExpression,
  isPropertyAssignment,
  type CallExpression,
  type Expression,
  type Node,
  type ObjectLiteralExpression,
} from "typescript/ast";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import {
  LEGACY_EXECUTOR_FIELDS,
  WORKFLOW_ENTRYPOINT_ID_PATTERN,
} from "../../core/executor/index.ts";
import { createWorkflowDefinitionKey, type WorkflowSourceEntrypoint } from "../analysis.ts";
import { addViolation, createLocation, type SourceContext } from "./context.ts";
import {
  readListOf,
  readObjectAs,
  readParamObject,
  readRegistryObject,
  readTokenUsageObject,
  readToolPermissionObject,
} from "./settings.ts";
import {
  findMember,
  findProperty,
  readIdentifier,
  readLiteralText,
  readObjectArgument,
  readText,
  readWorkflowApiName,
  unwrapExpression,
} from "./syntax.ts";

export function collectWorkflowEntrypoints(
  context: SourceContext,
  call: CallExpression,
  executor: ObjectLiteralExpression,
): void {
  const { analysis } = context;
  const refuse = (name: string, message: string, place: Node) =>
    addViolation(context, "invalid_workflow_entrypoints", name, message, place);

  for (const key of LEGACY_EXECUTOR_FIELDS) {
    const property = findProperty(executor, key);
    if (!property) continue;
    const message = `Workflow executors no longer accept top-level ${key}. Move it into workflow.defineEntrypoint(...).`;
    addViolation(context, "legacy_workflow_executor_fields", key, message, property);
  }

  const defaultProperty = findProperty(executor, "defaultEntrypoint");
  const defaultEntrypoint = readLiteralText(defaultProperty?.initializer);
  if (defaultEntrypoint === undefined) {
    refuse(
      "defaultEntrypoint",
      "Workflow executor defaultEntrypoint must be a static string literal.",
      defaultProperty ?? call,
    );
  } else {
    analysis.executorDefaultEntrypoint = defaultEntrypoint;
  }

  const listProperty = findProperty(executor, "entrypoints");
  const list = listProperty?.initializer;
  if (!list || !isArrayLiteralExpression(list)) {
    refuse(
      "entrypoints",
      "Workflow executor entrypoints must be a non-empty static array.",
      listProperty ?? call,
    );
    return;
  }
  if (list.elements.length === 0) {
    refuse(
      "entrypoints",
      "Workflow executor entrypoints must contain at least one entrypoint.",
      listProperty!,
    );
    return;
  }

  const ids = new Set<string>();
  const entrypoints: WorkflowSourceEntrypoint[] = [];
  for (const element of list.elements) {
    const entrypoint = readEntrypoint(context, element, ids);
    if (entrypoint) entrypoints.push(entrypoint);
  }
  analysis.executorEntrypoints = entrypoints;

  const known = analysis.executorDefaultEntrypoint;
  if (known !== undefined && !ids.has(known)) {
    refuse(
      "defaultEntrypoint",
      `Workflow executor defaultEntrypoint "${known}" does not match a declared entrypoint.`,
      defaultProperty ?? call,
    );
  }
}

/** An id that was accepted stays taken, even when the rest of its entrypoint is refused. */
function readEntrypoint(
  context: SourceContext,
  element: Expression,
  ids: Set<string>,
): WorkflowSourceEntrypoint | undefined {
  const refuse = (name: string, message: string, place: Node) => {
    addViolation(context, "invalid_workflow_entrypoints", name, message, place);
    return undefined;
  };

  if (!isCallExpression(element) || readWorkflowApiName(element) !== "defineEntrypoint") {
    return refuse(
      "entrypoints",
      "Each entrypoints element must directly call workflow.defineEntrypoint({...}).",
      element,
    );
  }
  const entrypoint = readObjectArgument(element);
  if (!entrypoint) {
    return refuse(
      "entrypoints",
      "workflow.defineEntrypoint(...) must receive an inline object literal.",
      element,
    );
  }
  const id = readText(entrypoint, "id");
  if (id === undefined || !WORKFLOW_ENTRYPOINT_ID_PATTERN.test(id)) {
    return refuse(
      id ?? "id",
      `Workflow entrypoint id must match ${WORKFLOW_ENTRYPOINT_ID_PATTERN}.`,
      entrypoint,
    );
  }
  if (ids.has(id)) {
    return refuse(id, `Workflow executor declares duplicate entrypoint id "${id}".`, entrypoint);
  }
  ids.add(id);
  const title = readText(entrypoint, "title");
  if (!title?.trim()) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" must declare a non-empty static title.`,
      entrypoint,
    );
  }
  const description = findMember(entrypoint, "description");
  if (
    description &&
    !(isPropertyAssignment(description) && isStaticText(description.initializer))
  ) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" description must be a static string literal when provided.`,
      description,
    );
  }
  const workflowRef = readIdentifier(entrypoint, "workflow");
  if (workflowRef === undefined) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" must reference a statically named workflow definition.`,
      entrypoint,
    );
  }

  const read = (name: string) => findProperty(entrypoint, name)?.initializer;
  const workflowKey = createWorkflowDefinitionKey(context.filePath, workflowRef);
  return {
    id,
    title,
    description: readText(entrypoint, "description"),
    workflowRef,
    workflowKey,
    workflowName: context.analysis.workflowDefinitions.get(workflowKey),
    location: createLocation(context, entrypoint),
    params: readEntrypointParams(context, entrypoint),
    paramResolver: findMember(entrypoint, "resolveParams") ? { enabled: true } : undefined,
    tools: readListOf(read("tools"), readToolPermissionObject),
    tokenUsage: readObjectAs(read("tokenUsage"), readTokenUsageObject),
    registry: readListOf(read("registry"), (item) => readRegistryObject(context, item)),
  };
}

function isStaticText(expression: Expression): boolean {
  return readLiteralText(unwrapExpression(expression)) !== undefined;
}

function readEntrypointParams(
  context: SourceContext,
  entrypoint: ObjectLiteralExpression,
): WorkflowParamDefinition[] | undefined {
  const property = findProperty(entrypoint, "params");
  if (!property) return undefined;
  const refuse = (message: string, place: Node) =>
    addViolation(context, "invalid_executor_param_configuration", "params", message, place);

  const list = property.initializer;
  if (!isArrayLiteralExpression(list)) {
    refuse("Workflow entrypoint params must be a static array.", property);
    return undefined;
  }
  const params: WorkflowParamDefinition[] = [];
  for (const element of list.elements) {
    if (!isObjectLiteralExpression(element)) {
      refuse("Each workflow entrypoint param must be an inline object literal.", element);
      continue;
    }
    const param = readParamObject(context, element);
    if (param) params.push(param);
    else refuse("Workflow entrypoint params must declare static name and flag values.", element);
  }
  return params;
}
