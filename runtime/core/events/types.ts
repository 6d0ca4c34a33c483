import type { WorkflowSerializedError } from "../../base/errors/types.ts";
import type { WorkflowStructureCallLocation } from "../../inspection/types.ts";
import type { TokenUsageAggregate } from "../../stores/token-usage/types.ts";
import type { NodeExecutionKind } from "../control-flow/types.ts";
import type { WorkflowTimerRecord } from "../timers/types.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";

interface RunEvent {
  runId: string;
  workflowName: string;
}

interface WorkflowEvent extends RunEvent {
  entrypointId?: string;
  entrypointTitle?: string;
}

interface WorkflowEndEvent extends WorkflowEvent {
  endedAt: Date;
  durationMs: number;
}

interface NodeEvent extends RunEvent {
  executionId: string;
  nodeName: string;
  kind: NodeExecutionKind;
  metadata?: Record<string, unknown>;
}

/**
 * One step of a run, in the order in which the steps happen.
 *
 * Node events of one execution share an `executionId`; timer events share the timer's `timerId`;
 * the type of the terminal event gives the run's status. A run that waits for input has none.
 */
export type WorkflowRuntimeEvent =
  | (WorkflowEvent & { type: "workflow_started"; startedAt: Date })
  | (WorkflowEndEvent & { type: "workflow_succeeded" })
  | (WorkflowEndEvent & { type: "workflow_failed"; error: WorkflowSerializedError })
  | (WorkflowEndEvent & { type: "workflow_aborted"; reason: string })
  | (WorkflowEndEvent & { type: "workflow_timed_out"; timeoutMs: number })
  | (RunEvent & {
      type: "conversation_title_updated";
      conversationId: string;
      /** Absent when the title was cleared. */
      title?: string;
      updatedAt: string;
    })
  | (RunEvent & {
      type: "token_usage_updated";
      conversationId?: string;
      usage: TokenUsageAggregate;
      updatedAt: string;
    })
  | (RunEvent & WorkflowUserInputRequest & { type: "user_input_requested" })
  | (RunEvent & WorkflowUserInputResolved & { type: "user_input_resolved" })
  | (RunEvent & { type: "timer_started"; timer: WorkflowTimerRecord })
  | (RunEvent & { type: "timer_finished"; timer: WorkflowTimerRecord })
  | (NodeEvent & {
      type: "node_started";
      /** Where the call of the node stands. */
      location?: WorkflowStructureCallLocation;
      /** Set on what runs inside a workflow that another one calls. */
      isInCalledWorkflow?: true;
      startedAt: Date;
    })
  | (NodeEvent & { type: "node_chunk"; chunk: unknown; chunkOrder: number; timestamp: Date })
  | (NodeEvent & {
      type: "node_finished";
      /** Only of a run that goes on after an answer: who follows it has not heard of this start. */
      location?: WorkflowStructureCallLocation;
      status: "success" | "failed";
      startedAt: Date;
      endedAt: Date;
      durationMs: number;
      input: unknown;
      output?: unknown;
      error?: WorkflowSerializedError;
      executionInfo?: unknown;
      /** Set on the output nodes of a child workflow whose output is hidden. */
      outputVisibility?: "hidden";
    });

export type WorkflowRuntimeEventSink = (event: WorkflowRuntimeEvent) => unknown;
