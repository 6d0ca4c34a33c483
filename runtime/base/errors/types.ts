/** The known kinds of failure; any other text counts as a failed execution. */
export type WorkflowErrorType =
  | "input_validation"
  | "user_input_required"
  | "tool_permission_denied"
  | "execution_aborted"
  | "stream_interrupted"
  | "provider_call"
  | "node_execution"
  | "workflow_execution"
  | (string & {});

export interface WorkflowValidationIssue {
  path: string;
  message: string;
}

/** One link of a cause chain, reduced to what can be written as JSON. */
export interface WorkflowErrorCause {
  name?: string;
  message: string;
  statusCode?: number;
  url?: string;
  isRetryable?: boolean;
  validation?: WorkflowValidationIssue[];
  cause?: WorkflowErrorCause;
}

/** The plain form in which a `WorkflowError` leaves a run. */
export interface WorkflowSerializedError {
  type: string;
  message: string;
  nodeName?: string;
  metadata?: Record<string, unknown>;
  cause?: WorkflowErrorCause;
}

export interface WorkflowFailure {
  ok: false;
  error: WorkflowSerializedError;
}
