/** The checks made when a program declares its executor; the rest is checked when a run loads it. */
import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import { assertWorkflowParamDefinitions } from "./param-rules.ts";
import type { WorkflowEntrypointDefinition, WorkflowExecutorDefinition } from "./types.ts";

/**
 * One lowercase letter and up to 63 more characters, so 64 at most. "main" and "step-2" fit,
 * "Main" and "2nd" don't.
 */
export const WORKFLOW_ENTRYPOINT_ID_PATTERN = /^[a-z][a-z0-9_-]{0,63}$/;

export function isWorkflowEntrypointId(id: unknown): id is string {
  return typeof id === "string" && WORKFLOW_ENTRYPOINT_ID_PATTERN.test(id);
}

/**
 * Returns the very object it was given, so the caller keeps its exact type. The first mistake
 * throws.
 */
export function defineWorkflowExecutor<Definition extends WorkflowExecutorDefinition>(
  definition: Definition,
): Definition {
  // Without the declared type "workflow" only the parameters are checked here; an implied type is
  // worked out at loading.
  if (definition.projectType !== "workflow") {
    assertWorkflowParamDefinitions("params" in definition ? definition.params : undefined);
    return definition;
  }
  const { defaultEntrypoint, entrypoints } = definition;
  if (!Array.isArray(entrypoints) || entrypoints.length === 0) {
    fail("Workflow executor entrypoints must contain at least one entrypoint.");
  }
  const ids = new Set<string>();
  for (const entrypoint of entrypoints) {
    // Repeats the check for entrypoints that were written as plain objects.
    const { id } = defineWorkflowEntrypoint(entrypoint);
    if (ids.has(id)) fail(`Workflow executor declares duplicate entrypoint id "${id}".`);
    ids.add(id);
  }
  // Compared as written: " main " doesn't match "main".
  if (!ids.has(defaultEntrypoint)) {
    fail(
      `Workflow executor defaultEntrypoint "${defaultEntrypoint}" does not match a declared entrypoint.`,
    );
  }
  return definition;
}

export function defineWorkflowEntrypoint<Definition extends WorkflowEntrypointDefinition>(
  entrypoint: Definition,
): Definition {
  // The empty object lets a missing entrypoint fail with the message about its id instead of a
  // TypeError.
  const { id, title, description, params } = entrypoint ?? {};
  if (!isWorkflowEntrypointId(id)) {
    fail(`Workflow entrypoint id "${id}" must match ${WORKFLOW_ENTRYPOINT_ID_PATTERN}.`);
  }
  if (!readTrimmedString(title))
    fail(`Workflow entrypoint "${id}" must declare a non-empty title.`);
  if (description !== undefined && typeof description !== "string") {
    fail(`Workflow entrypoint "${id}" description must be a string when provided.`);
  }
  assertWorkflowParamDefinitions(params);
  return entrypoint;
}

/**
 * The return type `never` lets the compiler narrow types after a failed check.
 */
function fail(message: string): never {
  throw new WorkflowError({ type: "input_validation", message });
}
