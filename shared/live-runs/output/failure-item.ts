/** The one item that tells the user that a run failed, timed out or was cancelled. */
import {
  readOrvantaI18nDescriptor,
  type MessageKey,
  type OrvantaI18nDescriptor,
} from "../../i18n/index.ts";
import { RUN_INTERRUPTED } from "../../run-process/index.ts";
import type { WorkflowOutputItem } from "../../output-items/index.ts";
import { createOutputItem } from "./output-item.ts";

export interface FailureOutput {
  message: string;
  /** The status of the run; the item speaks of a failure when absent. */
  status?: string;
  errCode?: number;
  /** May carry a descriptor of its message. */
  error?: unknown;
}

const TITLES = {
  aborted: { text: "Run cancelled", key: "failureOutputCancelledTitle" },
  timed_out: { text: "Run timed out", key: "failureOutputTimedOutTitle" },
  failed: { text: "Run failed", key: "failureOutputFailedTitle" },
} as const;

function readTitle(status?: string) {
  return status === "aborted" || status === "timed_out" ? TITLES[status] : TITLES.failed;
}

/** English; a view translates the item by its descriptors. */
function formatFailureOutputTitle(status?: string): string {
  return readTitle(status).text;
}

function createFailureTitleDescriptor(status?: string): OrvantaI18nDescriptor {
  return createDescriptor(readTitle(status).key);
}

function formatFailureOutputMessage(status: string | undefined, message: string): string {
  return readFallback(status, message)?.text ?? message.trim();
}

function readDefaultFailureContentDescriptor(
  status: string | undefined,
  message: string,
): OrvantaI18nDescriptor | undefined {
  const fallback = readFallback(status, message);
  return fallback && createDescriptor(fallback.key);
}

/** What is said where the run itself says nothing. */
function readFallback(status: string | undefined, message: string) {
  const isEmpty = message.trim() === "";
  if (status === "aborted" && (isEmpty || isCancellationReason(message))) {
    return { text: "Run cancelled.", key: "runCancelledFallback" } as const;
  }
  if (!isEmpty) return undefined;
  return { text: "Workflow execution failed.", key: "runExecutionFailedFallback" } as const;
}

/** Whether a run was ended by its user. That stands behind all that its process may have printed. */
export function isCancellationReason(text = ""): boolean {
  const reason = text.trim().split("\n").at(-1)!.toLowerCase();
  return reason === "user_cancelled" || reason === RUN_INTERRUPTED.toLowerCase();
}

function createDescriptor(key: MessageKey): OrvantaI18nDescriptor {
  return { namespace: "common", key };
}

export function createFailureOutputItem(failure: FailureOutput): WorkflowOutputItem {
  const { message, status, errCode, error } = failure;
  const content =
    readOrvantaI18nDescriptor(error) ?? readDefaultFailureContentDescriptor(status, message);
  return createOutputItem({
    title: formatFailureOutputTitle(status),
    content: formatFailureOutputMessage(status, message),
    icon: "[x]",
    iconPreset: "error",
    contentType: "text",
    collapsed: false,
    metadata: {
      ...(status && { status }),
      ...(errCode && { errCode }),
      orvantaI18n: { title: createFailureTitleDescriptor(status), ...(content && { content }) },
    },
  });
}

/** Whether an item tells why its run has ended early; a workflow's own items may speak of failures, too. */
export function isFailureOutputItem({ metadata }: WorkflowOutputItem): boolean {
  const texts = metadata?.orvantaI18n as { title?: { key?: string } } | undefined;
  return Object.values(TITLES).some(({ key }) => key === texts?.title?.key);
}

/** An event and the final answer may tell of the same failure; it is shown once. */
export function appendFailureOutputItem(
  items: WorkflowOutputItem[],
  failure: FailureOutput,
): WorkflowOutputItem[] {
  const item = createFailureOutputItem(failure);
  const last = items.at(-1);
  const isRepeated =
    last?.iconPreset === "error" && last.title === item.title && last.content === item.content;
  return isRepeated ? items : [...items, item];
}
