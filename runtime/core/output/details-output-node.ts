/*
 * Builds an output node whose payload holds a single collapsed item. For each run a source block
 * is taken from the `resolve` option or else from the input, then title, content and icon options
 * are laid over it field by field. The resulting block becomes the item, and an optional `format`
 * may turn the payload into something else.
 */
import {
  createOutputItem,
  formatOutputText,
  inferOutputContentType,
  resolveDetailsOutputIcon,
  type WorkflowDetailsOutputIconPreset,
  type WorkflowOutputContentType,
  type WorkflowOutputPayload,
} from "@orvanta/shared/output-items";
import type { WorkflowContext } from "../run/context.ts";
import { OutputNode, type OutputNodeOptions } from "./output-node.ts";

type MaybePromise<T> = T | Promise<T>;

/** The name of a preset, or the icon's own text. */
export type WorkflowDetailsOutputIcon = WorkflowDetailsOutputIconPreset | (string & {});

export type WorkflowDetailsOutputStaticContent =
  string | number | boolean | bigint | null | readonly unknown[] | Record<string, unknown>;

export interface WorkflowDetailsOutputBlock {
  title?: unknown;
  content?: unknown;
  icon?: unknown;
}

export interface WorkflowResolvedDetailsOutputBlock {
  title: string;
  content: unknown;
  contentType: WorkflowOutputContentType;
  icon: string;
  iconPreset?: WorkflowDetailsOutputIconPreset;
}

export type WorkflowDetailsOutputFieldResolver<Input> = (
  input: Input,
  context: WorkflowContext,
) => unknown;

export interface WorkflowDetailsOutputNodeOptions<Input = unknown, Output = WorkflowOutputPayload> {
  name?: string;
  title?: string | WorkflowDetailsOutputFieldResolver<Input>;
  /**
   * A function here is called as a resolver and never shown as content, which is why the static
   * type has no functions.
   */
  content?: WorkflowDetailsOutputStaticContent | WorkflowDetailsOutputFieldResolver<Input>;
  icon?: WorkflowDetailsOutputIcon | WorkflowDetailsOutputFieldResolver<Input>;
  /**
   * Takes the place of reading the block from the input. The fields it returns still give way to
   * `title`, `content` and `icon` options that are set.
   */
  resolve?(input: Input, context: WorkflowContext): MaybePromise<WorkflowDetailsOutputBlock>;
  format?(
    payload: WorkflowOutputPayload,
    details: WorkflowResolvedDetailsOutputBlock,
    input: Input,
    context: WorkflowContext,
  ): MaybePromise<Output>;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/** An output node that shows one closed item; its title, content and icon may come from the input. */
export function createDetailsOutputNode<Input = unknown, Output = WorkflowOutputPayload>(
  options: WorkflowDetailsOutputNodeOptions<Input, Output> = {},
): OutputNode<Input, Output> {
  const format: OutputNodeOptions<Input, Output>["format"] = async (input, context) => {
    const details = await resolveDetailsBlock(options, input, context);
    const payload: WorkflowOutputPayload = {
      errCode: 0,
      errMessage: "",
      items: [createOutputItem({ ...details, collapsed: true })],
    };
    // What `format` returns becomes the node's output as it is, so the standard payload is kept
    // only if `format` passes it on.
    if (options.format) return options.format(payload, details, input, context);
    return payload as unknown as Output;
  };
  // The caller's metadata is spread last and may therefore replace the type and title given here.
  return new OutputNode({
    name: options.name,
    historyLimit: options.historyLimit,
    metadata: { type: "details-output", title: "Details Output", ...options.metadata },
    format,
  });
}

async function resolveDetailsBlock<Input>(
  options: Pick<WorkflowDetailsOutputNodeOptions<Input>, "title" | "content" | "icon" | "resolve">,
  input: Input,
  context: WorkflowContext,
): Promise<WorkflowResolvedDetailsOutputBlock> {
  const source = options.resolve
    ? await options.resolve(input, context)
    : readInputDetailsBlock(input);

  // Only `undefined` falls back to the source block. A `null` option counts as set: `content:
  // null` shows null even if the block has content. Resolvers may return a promise, which the
  // async function settles for its caller.
  async function resolveField(field: "title" | "content" | "icon"): Promise<unknown> {
    const option: unknown = options[field];
    if (option === undefined) return source[field];
    return typeof option === "function" ? option(input, context) : option;
  }
  // The fields are resolved one after another, so a slow title resolver delays the other two, and
  // a failing one keeps them from being called.
  const title = await resolveField("title");
  const content = await resolveField("content");
  const icon = await resolveField("icon");
  // A title that is blank once formatted becomes "Details". The content stays as it was given, and
  // its type is inferred from it.
  return {
    title: formatOutputText(title).trim() || "Details",
    content,
    contentType: inferOutputContentType(content),
    ...resolveDetailsOutputIcon(icon),
  };
}

function readInputDetailsBlock(input: unknown): WorkflowDetailsOutputBlock {
  // A plain value is the content itself: "plain" gives `{ content: "plain" }`, and the title later
  // falls back to "Details".
  if (typeof input !== "object" || input === null) return { content: input };
  const { title, content, icon }: WorkflowDetailsOutputBlock = input;
  // Missing or null content becomes an empty text: `{ title: "A" }` gives title "A" with content
  // "". Other fields of the input are dropped.
  return { title, content: content ?? "", icon };
}
