/*
 * Decides whether an output item is an activity of the coding agent and hands it to the builder
 * for its type. The type comes from the metadata, the fields from the content, and the status from
 * either of them. An unknown type gives undefined; a known one always reaches its builder with a
 * record and a status, so the builders need not check for these.
 */
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowOutputItem } from "../../../model/output/index.ts";
import {
  readStatus,
  readString,
  type ActivityStatus,
  type OpenCodeOutputPresentation,
} from "../presentation/index.ts";
import { createDiffPresentation, createPatchPresentation } from "./changed-files.ts";
import { createErrorPresentation, createRetryPresentation } from "./failures.ts";
import {
  createAgentPresentation,
  createCompactionPresentation,
  createFilePresentation,
  createReasoningPresentation,
  createSubtaskPresentation,
} from "./other-activities.ts";
import { createTodoPresentation } from "./todo-list.ts";
import { createToolPresentation } from "./tool-call.ts";

type Fields = Record<string, unknown>;

/**
 * The keys are the types that readActivityType returns, with underscores for hyphens. A builder
 * may take fewer arguments than it is given; the title matters to tools alone.
 */
const PRESENTATIONS: Record<
  string,
  (content: Fields, status: ActivityStatus, title: string) => OpenCodeOutputPresentation
> = {
  tool: createToolPresentation,
  reasoning: createReasoningPresentation,
  todo: createTodoPresentation,
  patch: createPatchPresentation,
  diff: createDiffPresentation,
  agent: createAgentPresentation,
  subtask: createSubtaskPresentation,
  retry: (content, status) => createRetryPresentation("retryRequest", content, status),
  stream_recovery: (content, status) => createRetryPresentation("recoverResponse", content, status),
  compaction: createCompactionPresentation,
  file: createFilePresentation,
  error: createErrorPresentation,
};

/** None for an item that is something else than an activity of the coding agent. */
export function resolveOpenCodeOutputPresentation({
  metadata,
  content,
  title,
}: WorkflowOutputItem): OpenCodeOutputPresentation | undefined {
  const type = metadata && readActivityType(metadata);
  // The own-key check keeps a type such as "constructor" from finding an inherited function.
  if (!type || !Object.hasOwn(PRESENTATIONS, type)) return undefined;
  const fields = isRecord(content) ? content : {};
  // The metadata goes before the content, and an item without a readable status in either counts
  // as successful.
  const status = readStatus(metadata["status"]) ?? readStatus(fields["status"]) ?? "success";
  return PRESENTATIONS[type]!(fields, status, title);
}

function readActivityType(metadata: Fields): string | undefined {
  const kind = readString(metadata["kind"]);
  if (kind === "opencode-part") return readString(metadata["partType"]);
  // "opencode-stream-recovery" gives "stream-recovery" and then "stream_recovery". Replacing the
  // first hyphen is enough, as no listed name has two. Without a match the chain stops and the
  // result is undefined.
  return /^opencode-(todo|diff|retry|stream-recovery|error)$/
    .exec(kind ?? "")?.[1]!
    .replace("-", "_");
}
