import type { WorkflowParamDefinition } from "../executor/types.ts";

/** A question that pauses a run until the user answers it. */
export interface WorkflowUserInputRequest {
  requestId: string;
  nodeName: string;
  title: string;
  description?: string;
  params: WorkflowParamDefinition[];
  defaultValues?: Record<string, unknown>;
  metadata?: Record<string, unknown>;
  createdAt: Date;
}

/** The user's answer to a `WorkflowUserInputRequest`. */
export interface WorkflowUserInputResolved {
  requestId: string;
  nodeName: string;
  values: Record<string, unknown>;
  submittedAt: Date | string;
  request?: WorkflowUserInputRequest;
  /**
   * In a report, how many executions the run had started when it first used the answer. An approval has none of
   * its own, and times are too coarse to tell what it allowed.
   */
  startedBefore?: number;
}

/** Where a run finds the answers that the user has given so far. */
export interface WorkflowUserInputContext {
  getResolvedInput(
    requestId: string,
    request: WorkflowUserInputRequest,
  ): WorkflowUserInputResolved | undefined | Promise<WorkflowUserInputResolved | undefined>;
  /** Registers the question; normally fails with "user_input_required", which ends the run as waiting. */
  requestInput(request: WorkflowUserInputRequest): unknown;
  /** The answer from which this run resumes: earlier events were already reported. */
  __workflowResumeRuntimeEventAfterRequestId?: string;
}
