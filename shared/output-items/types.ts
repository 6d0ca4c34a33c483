/** What every workflow returns; `errCode` 0 means success. */
export interface WorkflowPayload {
  errCode: number;
  errMessage: string;
  [field: string]: unknown;
}

export type WorkflowOutputContentType = "markdown" | "text" | "json" | "audio";

export type WorkflowDetailsOutputIconPreset =
  "info" | "success" | "warning" | "error" | "note" | "code" | "list" | "quote" | "none";

/** One block that the user sees. */
export interface WorkflowOutputItem {
  id: string;
  title: string;
  content: unknown;
  icon?: string;
  iconPreset?: WorkflowDetailsOutputIconPreset;
  contentType?: WorkflowOutputContentType;
  collapsed?: boolean;
  metadata?: Record<string, unknown>;
}

/** What authors give to create an item; `icon` is the name of a preset or the icon's own text. */
export interface WorkflowOutputItemInput extends Omit<
  WorkflowOutputItem,
  "id" | "title" | "content"
> {
  id?: string;
  title?: unknown;
  content?: unknown;
}

export interface WorkflowOutputPayload extends WorkflowPayload {
  items: WorkflowOutputItem[];
}

/** A step in building an item while it streams. */
export type WorkflowOutputItemChunk =
  | { type: "output_item_start"; item: WorkflowOutputItemInput }
  | {
      type: "output_item_delta";
      itemId: string;
      delta: unknown;
      item?: WorkflowOutputItemPatch;
    }
  | { type: "output_item_end"; itemId: string };

/** The fields of an item that may change while its content grows. */
export type WorkflowOutputItemPatch = Omit<WorkflowOutputItemInput, "id" | "content">;

export type WorkflowOutputStreamChunk = string | WorkflowOutputItemChunk;

/** What the chunks of one streamed output add up to. */
export interface WorkflowOutputStreamAccumulator {
  /** All chunks that are plain text, joined. */
  text: string;
  items: WorkflowOutputItem[];
  chunks: WorkflowOutputStreamChunk[];
}
