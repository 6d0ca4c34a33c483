/** What a workflow executor offers to run. */
import {
  isCallExpression,
  isObjectLiteralExpression,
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
import type { WorkflowSourceEntrypoint } from "../analysis.ts";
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
  findSetting,
  readElements,
  readIdentifier,
  readSetting,
  readText,
  readValue,
  readWorkflowApiName,
} from "./syntax.ts";

/**
 * Checks the old top-level fields, then the default, then the list, and last whether the two fit
 * together. Problems become violations in the context instead of exceptions, so one pass can
 * report several. Only a list that is unreadable or empty ends it early, and then
 * executorEntrypoints is not set here.
 */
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

  // The setting itself is kept beside its text, to give violations a place even when the text
  // can't be read; without a setting they point to the call.
  const defaultProperty = findSetting(executor, "defaultEntrypoint");
  const defaultEntrypoint = readText(executor, "defaultEntrypoint");
  // A default that can't be read doesn't stop the check, so problems in the list are still
  // reported in the same pass.
  if (defaultEntrypoint === undefined) {
    refuse(
      "defaultEntrypoint",
      "Workflow executor defaultEntrypoint must be a static string literal.",
      defaultProperty ?? call,
    );
  } else {
    analysis.executorDefaultEntrypoint = defaultEntrypoint;
  }

  const listProperty = findSetting(executor, "entrypoints");
  const elements = readElements(readSetting(executor, "entrypoints"));
  // Undefined stands for a list that is absent or can't be read statically, while an empty one was
  // read and gets a message of its own below.
  if (!elements) {
    refuse(
      "entrypoints",
      "Workflow executor entrypoints must be a non-empty static array.",
      listProperty ?? call,
    );
    return;
  }
  if (elements.length === 0) {
    refuse(
      "entrypoints",
      "Workflow executor entrypoints must contain at least one entrypoint.",
      listProperty!,
    );
    return;
  }

  // Shared by the calls of readEntrypoint below, which both tests it for duplicates and adds to
  // it.
  const ids = new Set<string>();
  const entrypoints: WorkflowSourceEntrypoint[] = [];
  for (const element of elements) {
    const entrypoint = readEntrypoint(context, element, ids);
    if (entrypoint) entrypoints.push(entrypoint);
  }
  // Holds only the entrypoints that were accepted, in source order. When every element is refused,
  // this is an empty array and not undefined.
  analysis.executorEntrypoints = entrypoints;

  const known = analysis.executorDefaultEntrypoint;
  // Compares with the ids and not with the accepted entrypoints. If "main" is the default and its
  // entrypoint lacks a title, the title is reported, but not a missing "main" as well.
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
  // Returns undefined so that a check can report and leave in one statement. Thus an entrypoint
  // has at most one violation from these checks, that of the first one to fail.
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
  const [argument] = element.arguments;
  const entrypoint = argument && readValue(argument);
  if (!entrypoint || !isObjectLiteralExpression(entrypoint)) {
    return refuse(
      "entrypoints",
      "workflow.defineEntrypoint(...) must receive an inline object literal.",
      element,
    );
  }
  const id = readText(entrypoint, "id");
  // The violation carries the id that was found, or the word "id" when there is none to read.
  if (id === undefined || !WORKFLOW_ENTRYPOINT_ID_PATTERN.test(id)) {
    return refuse(
      id ?? "id",
      `Workflow entrypoint id must match ${WORKFLOW_ENTRYPOINT_ID_PATTERN}.`,
      entrypoint,
    );
  }
  // The first entrypoint with an id keeps it, and later ones are refused. This must come before
  // the id is added, or each entrypoint would be its own duplicate.
  if (ids.has(id)) {
    return refuse(id, `Workflow executor declares duplicate entrypoint id "${id}".`, entrypoint);
  }
  ids.add(id);
  const title = readText(entrypoint, "title");
  // Trimming serves the test only: a title of spaces is refused, while " Search " is stored with
  // its spaces.
  if (!title?.trim()) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" must declare a non-empty static title.`,
      entrypoint,
    );
  }
  const description = readText(entrypoint, "description");
  // The text is undefined both when there is no description and when it can't be read. Looking for
  // the member tells the two apart, since only the second is refused.
  const descriptionProperty = findMember(entrypoint, "description");
  if (descriptionProperty && description === undefined) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" description must be a static string literal when provided.`,
      descriptionProperty,
    );
  }
  const read = (name: string) => readSetting(entrypoint, name);
  // Whether it really is a workflow shows when the program runs: a function or another folder may make it.
  if (!read("workflow")) {
    return refuse(
      id,
      `Workflow entrypoint "${id}" must reference a statically named workflow definition.`,
      entrypoint,
    );
  }

  return {
    id,
    title,
    description,
    workflowRef: readIdentifier(entrypoint, "workflow"),
    location: createLocation(context, entrypoint),
    params: readEntrypointParams(context, entrypoint),
    paramResolver: findSetting(entrypoint, "resolveParams") ? { enabled: true } : undefined,
    tools: readListOf(read("tools"), readToolPermissionObject),
    tokenUsage: readObjectAs(read("tokenUsage"), readTokenUsageObject),
    registry: readListOf(read("registry"), (item) => readRegistryObject(context, item)),
  };
}

/**
 * Gives undefined when the list can't be read, and otherwise the params that could be read. An
 * element that fails is left out without refusing the entrypoint: of three elements with a
 * variable as the second, two params remain.
 */
function readEntrypointParams(
  context: SourceContext,
  entrypoint: ObjectLiteralExpression,
): WorkflowParamDefinition[] | undefined {
  const elements = readElements(readSetting(entrypoint, "params"));
  // In short form they may come from another file: then there is no form for them, and the program runs.
  const property = findProperty(entrypoint, "params");
  // Silent unless params is written as a property with a value, so an entrypoint without params
  // raises nothing. Problems of one element point to it, those of the whole list to the property.
  const refuse = (message: string, place?: Node) => {
    if (!property) return;
    const type = "invalid_executor_param_configuration";
    addViolation(context, type, "params", message, place ?? property);
  };

  if (!elements) refuse("Workflow entrypoint params must be a static array.");
  // An empty array drops the element from the flattened result, where undefined would leave a hole
  // among the params.
  return elements?.flatMap((element) => {
    if (!isObjectLiteralExpression(element)) {
      refuse("Each workflow entrypoint param must be an inline object literal.", element);
      return [];
    }
    const param = readParamObject(context, element);
    if (param) return param;
    refuse("Workflow entrypoint params must declare static name and flag values.", element);
    return [];
  });
}
