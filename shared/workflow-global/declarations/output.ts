/** What a workflow shows to the user. */
export const OUTPUT_DECLARATIONS = `
declare type WorkflowDetailsOutputIconPreset =
  "info" | "success" | "warning" | "error" | "note" | "code" | "list" | "quote" | "none";

/** The name of a preset, or the icon's own text. */
declare type WorkflowDetailsOutputIcon = WorkflowDetailsOutputIconPreset | (string & {});

declare type WorkflowOutputContentType = "markdown" | "text" | "json" | "audio";

declare type WorkflowDetailsOutputStaticContent =
  string | number | boolean | bigint | null | readonly unknown[] | Record<string, unknown>;

/** One block that the user sees. */
declare interface WorkflowOutputItem {
  id: string;
  title: string;
  content: unknown;
  icon?: string;
  iconPreset?: WorkflowDetailsOutputIconPreset;
  contentType?: WorkflowOutputContentType;
  collapsed?: boolean;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowOutputItemInput {
  id?: string;
  /** "Output" unless given. */
  title?: string;
  content: unknown;
  icon?: WorkflowDetailsOutputIcon;
  iconPreset?: WorkflowDetailsOutputIconPreset;
  contentType?: WorkflowOutputContentType;
  collapsed?: boolean;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowOutputPayload extends WorkflowPayload {
  items: WorkflowOutputItem[];
  [field: string]: unknown;
}

/** A step in building an item while it streams. */
declare type WorkflowOutputItemChunk =
  | { type: "output_item_start"; item: WorkflowOutputItemInput }
  | {
      type: "output_item_delta";
      itemId: string;
      delta: unknown;
      item?: Partial<Omit<WorkflowOutputItemInput, "id" | "content">>;
    }
  | { type: "output_item_end"; itemId: string };

declare type WorkflowOutputStreamChunk = string | WorkflowOutputItemChunk;

declare interface WorkflowOutputStreamAccumulator {
  /** All chunks that are plain text, joined. */
  text: string;
  items: WorkflowOutputItem[];
  chunks: WorkflowOutputStreamChunk[];
}

declare interface WorkflowDetailsOutputInput {
  title: string;
  content: unknown;
  icon?: WorkflowDetailsOutputIcon;
}

declare interface WorkflowDetailsOutputBlock {
  title: string;
  content: unknown;
  icon?: WorkflowDetailsOutputIcon;
}

declare interface WorkflowResolvedDetailsOutputBlock {
  title: string;
  content: unknown;
  contentType: WorkflowOutputContentType;
  icon: string;
  iconPreset?: WorkflowDetailsOutputIconPreset;
}

declare interface WorkflowDetailsOutputPayload extends WorkflowOutputPayload {}

declare type WorkflowDetailsOutputFieldResolver<Input> = (
  input: Input,
  context: WorkflowContext,
) => unknown;

declare type WorkflowDetailsOutputResolver<Input> = (
  input: Input,
  context: WorkflowContext,
) => WorkflowDetailsOutputBlock | Promise<WorkflowDetailsOutputBlock>;

declare type WorkflowDetailsOutputFormatter<Input, Output extends WorkflowPayload> = (
  payload: WorkflowDetailsOutputPayload,
  details: WorkflowResolvedDetailsOutputBlock,
  input: Input,
  context: WorkflowContext,
) => Output | Promise<Output>;

declare interface WorkflowDetailsOutputNodeOptions<
  Input,
  Output extends WorkflowPayload = WorkflowDetailsOutputPayload,
> extends WorkflowNodeSettings {
  title?: string | WorkflowDetailsOutputFieldResolver<Input>;
  content?: WorkflowDetailsOutputStaticContent | WorkflowDetailsOutputFieldResolver<Input>;
  icon?: WorkflowDetailsOutputIcon | WorkflowDetailsOutputFieldResolver<Input>;
  resolve?: WorkflowDetailsOutputResolver<Input>;
  format?: WorkflowDetailsOutputFormatter<Input, Output>;
}
`;
