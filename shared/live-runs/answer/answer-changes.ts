/** What a run brings to the message that it answers in, from its first event to its end. */
import { readCurrentTime } from "../../records/index.ts";
import type { TokenUsageAggregate } from "orvanta";
import {
  appendFailureOutputItem,
  appendRuntimeOutputItems,
  applyOutputItemChunk,
  finalizeRunningOutputItems,
  hasGeneratedId,
  mergeOutputItems,
  readRuntimeEventFinishedOutput,
  readRuntimeEventOutputItemChunk,
  readRuntimeEventStreamText,
  type FailureOutput,
  type WorkflowOutputItem,
  type WorkflowOutputItemChunk,
} from "../output/index.ts";
import { EVENT_STATUSES, readRuntimeFailureMessage } from "../run/index.ts";
import type { ConversationMessage, ConversationMessageStatus, RuntimeEvent } from "../types.ts";
import { createAnsweredQuestionItem } from "./answered-question.ts";

/** One piece of output: finished items, a chunk of one item, or text. */
export interface ConversationOutput {
  items?: WorkflowOutputItem[];
  itemChunk?: WorkflowOutputItemChunk;
  content?: string;
  /** Without it, `items` replace all that the message holds. */
  append?: boolean;
  /** Whether text begins a new line. */
  separate?: boolean;
  /** The execution that streams the text; its text stays together. */
  executionId?: string;
}

type AnswerChange =
  | { type: "running" }
  | { type: "output"; output: ConversationOutput }
  | { type: "failure"; failure: FailureOutput };

/** What an event says to the reader of a conversation; a run that succeeds is completed by its report. */
export function readAnswerChange(event: RuntimeEvent): AnswerChange | undefined {
  switch (event.type) {
    case "workflow_started":
    case "node_started":
      return { type: "running" };
    case "workflow_failed":
    case "workflow_aborted":
    case "workflow_timed_out": {
      const error = event.type === "workflow_failed" ? event.error : undefined;
      const status = EVENT_STATUSES[event.type];
      const failure = { message: readRuntimeFailureMessage(event), status, error };
      return { type: "failure", failure };
    }
    case "node_finished": {
      const items = readRuntimeEventFinishedOutput(event)?.items;
      return items && { type: "output", output: { items, append: true } };
    }
    case "node_chunk": {
      const itemChunk = readRuntimeEventOutputItemChunk(event);
      const content = readRuntimeEventStreamText(event);
      if (!itemChunk && !content) return undefined;
      const { executionId, chunkOrder } = event;
      const output = { itemChunk, content, append: true, separate: chunkOrder === 1, executionId };
      return { type: "output", output };
    }
    case "user_input_resolved": {
      const item = createAnsweredQuestionItem(event);
      return item && { type: "output", output: { items: [item], append: true } };
    }
    default:
      return undefined;
  }
}

/** The run that a change comes from, and when. */
interface AnswerSource {
  runId?: string;
  updatedAt: string;
}

/** An answer that has ended stays as it is, whatever the run still tells. */
export function applyEventToAnswer(
  message: ConversationMessage,
  event: RuntimeEvent,
): ConversationMessage {
  if (message.status !== "running") return message;
  const change = readAnswerChange(event);
  const source = { runId: event.runId, updatedAt: readCurrentTime() };
  switch (change?.type) {
    case "running":
      return { ...message, ...readSource(message, source) };
    case "output":
      return addAnswerOutput(message, change.output, source);
    case "failure":
      return failAnswer(message, change.failure, source);
    default:
      return message;
  }
}

/** Output that comes after the message was failed or cancelled is left out. */
export function addAnswerOutput(
  message: ConversationMessage,
  output: ConversationOutput,
  source: AnswerSource,
): ConversationMessage {
  if (message.status !== "running") return message;
  const items = addOutput(message.items ?? [], output);
  return { ...message, content: "", items, ...readSource(message, source) };
}

function addOutput(current: WorkflowOutputItem[], output: ConversationOutput) {
  const { items, itemChunk, content = "", append = false, separate = false, executionId } = output;
  if (items) return mergeOutputItems(current, items, append);
  if (itemChunk) return applyOutputItemChunk(current, itemChunk);
  return appendRuntimeOutputItems(current, content, separate, executionId);
}

export function failAnswer(
  message: ConversationMessage,
  failure: FailureOutput,
  source: AnswerSource,
): ConversationMessage {
  return {
    ...message,
    content: "",
    items: appendFailureOutputItem(finalizeRunningOutputItems(message.items ?? []), {
      ...failure,
      status: failure.status ?? "failed",
    }),
    status: "failed",
    ...readSource(message, source),
  };
}

export interface AnswerEnd extends AnswerSource {
  items: WorkflowOutputItem[];
  status: ConversationMessageStatus;
  tokenUsage?: TokenUsageAggregate;
}

export function completeAnswer(message: ConversationMessage, end: AnswerEnd): ConversationMessage {
  return {
    ...message,
    content: "",
    items: mergeFinalItems(message.items, end),
    status: end.status,
    tokenUsage: end.tokenUsage ?? message.tokenUsage,
    ...readSource(message, end),
  };
}

/**
 * A run's report gives each item that has no id of its own another one than its events did. Those take
 * each other's places in turn, else the user would read the answer twice.
 */
function mergeFinalItems(current: WorkflowOutputItem[] = [], { items, runId }: AnswerEnd) {
  if (items.length === 0 || !runId) return mergeOutputItems(current, items, true);
  const withoutCounterpart = (list: WorkflowOutputItem[], others: WorkflowOutputItem[]) => {
    const ids = new Set(others.map(({ id }) => id));
    return list.filter((item) => hasGeneratedId(item) && !ids.has(item.id));
  };
  const streamed = new Set(withoutCounterpart(current, items));
  const reported = withoutCounterpart(items, current);
  const renamed = current.flatMap((item) => (streamed.has(item) ? (reported.shift() ?? []) : item));
  return mergeOutputItems(renamed, items, true);
}

function readSource(message: ConversationMessage, { runId, updatedAt }: AnswerSource) {
  return { runId: runId ?? message.runId, updatedAt };
}
