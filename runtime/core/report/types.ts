import type { WorkflowFailure, WorkflowSerializedError } from "../../base/errors/types.ts";
import type {
  WorkflowStructureCallLocation,
  WorkflowStructureLocation,
} from "../../inspection/types.ts";
import type { TokenUsageAggregate } from "../../stores/token-usage/types.ts";
import type { NodeExecutionKind } from "../control-flow/types.ts";
import type { WorkflowNodeMetadata } from "../nodes/types.ts";
import type { WorkflowOutputPayload } from "../output/types.ts";
import type { WorkflowTimerRecord } from "../timers/types.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";

export type WorkflowRunStatus =
  "running" | "success" | "failed" | "aborted" | "timed_out" | "waiting_for_input";

export type WorkflowExecutorResult<Output = unknown> = { ok: true; data: Output } | WorkflowFailure;

/** A node that the sources of a project define, found without running them. */
export interface WorkflowDefinedNode {
  order: number;
  /** The standard node name of the factory that made it. */
  name: string;
  location: WorkflowStructureLocation;
}

export interface WorkflowRegistryReport {
  name: string;
  standardName?: string;
  metadata: WorkflowNodeMetadata;
}

/** One execution of a node. An interrupted one keeps the status "running" and has no end. */
export interface NodeExecutionReport {
  order: number;
  executionId: string;
  name: string;
  kind: NodeExecutionKind;
  metadata?: Record<string, unknown>;
  /** Where its call stands. */
  location?: WorkflowStructureCallLocation;
  /** Set on what ran inside a workflow that another one called. */
  isInCalledWorkflow?: true;
  status: "running" | "success" | "failed";
  startedAt: Date;
  endedAt?: Date;
  durationMs?: number;
  /**
   * How many executions the run had started when this one ended. Those behind its own `order` up to this
   * number ran inside it, such as the steps of a loop; times are too coarse to tell.
   */
  startedByEnd?: number;
  input?: unknown;
  output?: unknown;
  executionInfo?: unknown;
  error?: WorkflowSerializedError;
}

export interface WorkflowOutputReport {
  order: number;
  nodeOrder: number;
  nodeName: string;
  output: WorkflowOutputPayload;
}

export interface WorkflowReportedResult {
  ok: true;
  data: { errCode: number; errMessage: string; output: WorkflowOutputPayload | null };
}

export interface WorkflowReportTokenUsage {
  enabled: true;
  display: boolean;
  run: TokenUsageAggregate;
}

/** What helps to understand a failure, beside the message of the result. */
export interface WorkflowFailureDetails {
  /** What was said around that message, the next one first. */
  outerMessages: string[];
  /** The place in the author's own sources: "index.ts:12:5". A refused project has its objections here. */
  place?: string;
}

/** Everything that is known about a run once it has ended. */
export interface WorkflowExecutionReport {
  runId: string;
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  conversationTitle?: string;
  status: WorkflowRunStatus;
  startedAt: Date;
  endedAt: Date;
  durationMs: number;
  definedNodes: WorkflowDefinedNode[];
  registry: WorkflowRegistryReport[];
  result: WorkflowReportedResult;
  failure?: WorkflowFailureDetails;
  nodes: NodeExecutionReport[];
  /**
   * How many were still running when the workflow returned, as happens where an `await` is missing. Not told of
   * projects with races, whose losers go on.
   */
  stepsLeftBehind?: number;
  outputs: WorkflowOutputReport[];
  pendingUserInput?: WorkflowUserInputRequest;
  resolvedUserInputs?: WorkflowUserInputResolved[];
  timers?: WorkflowTimerRecord[];
  tokenUsage?: WorkflowReportTokenUsage;
}
