/** Every input and output carries these two; the code 0 means that all went well. */
export interface WorkflowPayload {
  errCode: number;
  errMessage: string;
}

export interface WorkflowExecutorResult<Output extends WorkflowPayload> {
  ok: boolean;
  data?: Output;
  error?: unknown;
}

export type WorkflowOutputContentType = "markdown" | "text" | "json" | "audio";

/** One entry of what a run shows. */
export interface WorkflowOutputItem {
  id: string;
  title: string;
  content: unknown;
  icon?: string;
  iconPreset?:
    "info" | "success" | "warning" | "error" | "note" | "code" | "list" | "quote" | "none";
  contentType?: WorkflowOutputContentType;
  collapsed?: boolean;
  metadata?: Record<string, unknown>;
}

export interface WorkflowOutputPayload extends WorkflowPayload {
  items: WorkflowOutputItem[];
}

export type Input = WorkflowPayload;

export type OutputPayload = WorkflowOutputPayload;

export type Output = WorkflowExecutorResult<OutputPayload>;
