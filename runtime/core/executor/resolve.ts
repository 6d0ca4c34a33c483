/** What a run does with the executor that a project's entry module exports. */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import {
  WORKFLOW_PROJECT_TYPE_MIGRATION_EXAMPLE,
  type ExecutorProjectType,
} from "@orvanta/shared/project-types";
import { WorkflowError } from "../../base/errors/index.ts";
import { isWorkflowEntrypointId } from "./definition.ts";
import type {
  WorkflowConversationExecutorDefinition,
  WorkflowDefinition,
  WorkflowEntrypointsExecutorDefinition,
  WorkflowExecutionDefinition,
} from "./types.ts";

/** An executor that passed every check, with its project type set. */
export type ResolvedExecutorDefinition =
  | (WorkflowEntrypointsExecutorDefinition & { projectType: "workflow" })
  | (WorkflowConversationExecutorDefinition & { projectType: "conversation" });

/**
 * The entrypoint fields are set for a workflow only; a conversation has none.
 */
export interface ResolvedWorkflowExecution {
  execution: WorkflowExecutionDefinition;
  entrypointId?: string;
  entrypointTitle?: string;
}

/** Fields that belong to an entrypoint and once stood at the top of a workflow executor. */
export const LEGACY_EXECUTOR_FIELDS = [
  "workflow",
  "params",
  "createInput",
  "resolveParams",
  "requiredProviders",
  "tools",
  "tokenUsage",
  "registry",
  "createContext",
] as const satisfies (keyof WorkflowExecutionDefinition)[];

/**
 * Picks the executor from the module's exports, settles its project type and then checks the shape
 * which that type asks for. The first mistake throws, so `resolveExecutorExecution` can rely on
 * unique ids and a default that exists.
 */
export function resolveExecutorDefinition(
  module: Record<string, unknown>,
  workflowName: string,
): ResolvedExecutorDefinition {
  // `executor` goes before `default`, but an `executor` export without the right shape is passed
  // over, not refused.
  const exported = [module.executor, module.default].find(hasExecutorShape);
  if (!exported) {
    fail(
      workflowName,
      `Workflow "${workflowName}" must export an executor created by workflow.defineExecutor(...).\n\nMigration example:\n${WORKFLOW_PROJECT_TYPE_MIGRATION_EXAMPLE}`,
    );
  }
  const projectType = resolveRuntimeExecutorProjectType(exported);
  if (!projectType)
    fail(workflowName, `Workflow "${workflowName}" executor shape is not runnable.`);
  if (projectType === "workflow") assertWorkflowEntrypointsShape(exported, workflowName);
  else assertConversationShape(exported, workflowName);
  // An implied type is added to a shallow copy, so the module's own object stays unchanged. A
  // declared one needs no copy.
  const definition = exported.projectType === projectType ? exported : { ...exported, projectType };
  return definition as unknown as ResolvedExecutorDefinition;
}

/**
 * One own field is enough, whatever its value. A half-written executor then gets a message about
 * what it lacks: `{ workflow: {}, conversation: {} }` is told to declare workflow and createInput,
 * not to export an executor.
 */
function hasExecutorShape(value: unknown): value is Record<string, unknown> {
  return (
    isRecord(value) &&
    ["projectType", "workflow", "entrypoints"].some((field) => Object.hasOwn(value, field))
  );
}

/** The declared project type, else the one that the executor's fields imply. */
export function resolveRuntimeExecutorProjectType(
  executor: Record<string, unknown>,
): ExecutorProjectType | undefined {
  const { projectType, entrypoints, defaultEntrypoint, workflow, createInput } = executor;
  // An unknown type such as "kanban" isn't refused at this point. The fields below decide, and the
  // result is undefined only if they give no hint either.
  if (projectType === "workflow" || projectType === "conversation") return projectType;
  // Comes before the hints of a conversation. An executor with both `entrypoints` and `workflow`
  // is thus taken for a workflow, and is later refused for its top-level `workflow` field.
  if (Array.isArray(entrypoints) || defaultEntrypoint !== undefined) return "workflow";
  // A single hint will do. `createInput` alone makes it a conversation, which the shape check then
  // refuses for the workflow it lacks.
  const impliesConversation =
    isWorkflowDefinition(workflow) ||
    typeof createInput === "function" ||
    executor.conversation !== undefined;
  return impliesConversation ? "conversation" : undefined;
}

/** True for "conversation", false for "workflow". */
export function isConversationProjectType(projectType: ExecutorProjectType): boolean {
  switch (projectType) {
    case "conversation":
      return true;
    case "workflow":
      return false;
    default:
      // The types rule this out. A value forced past them throws instead of passing for a
      // workflow.
      throw new Error(`Unsupported workflow executor project type "${projectType as string}".`);
  }
}

/**
 * Goes by structure, not by origin: a record written by hand passes if it has a text as `name` and
 * a function as `run`.
 */
function isWorkflowDefinition(value: unknown): value is WorkflowDefinition {
  return isRecord(value) && typeof value.name === "string" && typeof value.run === "function";
}

function assertConversationShape(executor: Record<string, unknown>, workflowName: string): void {
  const metadata = { projectType: "conversation" };
  if (!isWorkflowDefinition(executor.workflow) || typeof executor.createInput !== "function") {
    fail(
      workflowName,
      `Conversation "${workflowName}" must declare workflow and createInput on its executor.`,
      metadata,
    );
  }
  // Whatever isn't undefined counts, so even an empty list of entrypoints is refused.
  if (executor.entrypoints !== undefined || executor.defaultEntrypoint !== undefined) {
    fail(
      workflowName,
      `Conversation "${workflowName}" does not support entrypoints. Keep its executor as a single workflow.`,
      metadata,
    );
  }
}

function assertWorkflowEntrypointsShape(
  executor: Record<string, unknown>,
  workflowName: string,
): void {
  // Checked first, so an executor in the old form is told where its fields belong before it hears
  // of a missing default. A field counts even if its value is undefined.
  const legacyKeys = LEGACY_EXECUTOR_FIELDS.filter((field) => Object.hasOwn(executor, field));
  if (legacyKeys.length > 0) {
    fail(
      workflowName,
      `Workflow "${workflowName}" uses removed top-level executor fields (${legacyKeys.join(", ")}). Move each execution configuration into workflow.defineEntrypoint(...).`,
      { legacyKeys },
    );
  }
  const { defaultEntrypoint, entrypoints } = executor;
  // Trimming only tells whether there is any text. The search further down compares the value as
  // written, so " main " passes here and is refused there.
  if (!readTrimmedString(defaultEntrypoint)) {
    fail(
      workflowName,
      `Workflow "${workflowName}" must declare a static defaultEntrypoint string.`,
    );
  }
  if (!Array.isArray(entrypoints) || entrypoints.length === 0) {
    fail(workflowName, `Workflow "${workflowName}" must declare at least one entrypoint.`);
  }
  const ids = new Set<unknown>();
  for (const entrypoint of entrypoints) {
    // Must come before the id is used: only after this check is it known to be a text in the right
    // form.
    const mistake = findEntrypointMistake(entrypoint);
    if (mistake) {
      fail(
        workflowName,
        `Workflow "${workflowName}" contains an invalid entrypoint definition. ${mistake}`,
      );
    }
    const { id } = entrypoint;
    if (ids.has(id)) {
      fail(workflowName, `Workflow "${workflowName}" declares duplicate entrypoint id "${id}".`, {
        entrypointId: id,
      });
    }
    ids.add(id);
  }
  if (!ids.has(defaultEntrypoint)) {
    fail(
      workflowName,
      `Workflow "${workflowName}" defaultEntrypoint "${defaultEntrypoint}" does not match a declared entrypoint.`,
      { defaultEntrypoint, allowedEntrypoints: [...ids] },
    );
  }
}

/**
 * Gives the first mistake as a sentence for the caller's message. What isn't a record is read as
 * an empty one and so fails at the id.
 */
function findEntrypointMistake(entrypoint: unknown): string | undefined {
  const { id, title, workflow, createInput } = isRecord(entrypoint) ? entrypoint : {};
  // The id is checked first because the sentences below name the entrypoint by it.
  if (!isWorkflowEntrypointId(id) || !readTrimmedString(title)) {
    return "Each one must come from workflow.defineEntrypoint(...).";
  }
  if (!isWorkflowDefinition(workflow)) {
    return `In "${id}", workflow must come from workflow.defineWorkflow(...).`;
  }
  if (typeof createInput !== "function") {
    return `In "${id}", createInput must be a function that returns the workflow's input.`;
  }
  return undefined;
}

/** Chooses what one run executes. */
export function resolveExecutorExecution(
  definition: ResolvedExecutorDefinition,
  requestedEntrypointId: string | undefined,
  workflowName: string,
): ResolvedWorkflowExecution {
  const requested = requestedEntrypointId?.trim();
  if (definition.projectType === "conversation") {
    if (requested) {
      fail(workflowName, `Conversation "${workflowName}" does not accept an entrypoint.`, {
        entrypointId: requested,
      });
    }
    return { execution: definition };
  }
  const { defaultEntrypoint, entrypoints } = definition;
  // `||` rather than `??`, since a request of nothing but spaces is an empty text after trimming
  // and must lead to the default too.
  const entrypointId = requested || defaultEntrypoint;
  // Loading made sure that the default is among the entrypoints, so a search without a result
  // points to the requested id.
  const execution = entrypoints.find(({ id }) => id === entrypointId);
  if (!execution) {
    const allowedEntrypoints = entrypoints.map(({ id }) => id);
    fail(
      workflowName,
      `Unknown entrypoint "${entrypointId}" for workflow "${workflowName}". It has: ${allowedEntrypoints.join(", ")}.`,
      { entrypointId, defaultEntrypoint, allowedEntrypoints },
    );
  }
  return { execution, entrypointId, entrypointTitle: execution.title };
}

/**
 * Puts the workflow's name into the metadata of the error, next to the details that the caller
 * adds.
 */
function fail(workflowName: string, message: string, metadata?: Record<string, unknown>): never {
  throw new WorkflowError({
    type: "input_validation",
    message,
    metadata: { workflow: workflowName, ...metadata },
  });
}
