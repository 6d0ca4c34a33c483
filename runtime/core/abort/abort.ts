import {
  createWorkflowFailure,
  readErrorOrigin,
  readStringProperty,
  readUnknownProperty,
  WorkflowError,
  type WorkflowFailure,
} from "../../base/errors/index.ts";

/** The reason with which a run's time-out aborts its signal. */
export class WorkflowTimeoutError extends Error {
  override readonly name = "WorkflowTimeoutError";
  readonly timeoutMs: number;

  constructor(timeoutMs: number) {
    super(`Workflow timed out after ${timeoutMs}ms.`);
    this.timeoutMs = timeoutMs;
  }
}

/** A controller that follows the outer signal: what aborts that one aborts this one too. */
export function createWorkflowAbortController(outerSignal?: AbortSignal): AbortController {
  const controller = new AbortController();
  const follow = () => controller.abort(outerSignal?.reason);
  if (outerSignal?.aborted) follow();
  else outerSignal?.addEventListener("abort", follow, { once: true, signal: controller.signal });
  return controller;
}

/** Tells in the run's own terms why it was aborted. */
export function createWorkflowAbortError(signal: AbortSignal, workflowName: string): WorkflowError {
  const reason: unknown = signal.reason;
  if (reason instanceof WorkflowError) return reason;
  if (reason instanceof WorkflowTimeoutError) {
    const { timeoutMs } = reason;
    return new WorkflowError({
      type: "execution_aborted",
      message: `Workflow "${workflowName}" timed out after ${timeoutMs}ms.`,
      metadata: { workflow: workflowName, reason: "timeout", timeoutMs },
    });
  }
  return new WorkflowError({
    type: "execution_aborted",
    message:
      reason instanceof Error
        ? reason.message
        : `Workflow "${workflowName}" execution was aborted.`,
    metadata: { workflow: workflowName, reason: "abort" },
    cause: reason,
  });
}

export function createAbortedWorkflowResult(
  signal: AbortSignal,
  workflowName: string,
): WorkflowFailure {
  return createWorkflowFailure(createWorkflowAbortError(signal, workflowName));
}

/** How the platform and the library axios call it. */
const ABORT_ERRORS = ["AbortError", "CanceledError"];

/**
 * Whether a failure is what became of the run's abort: whatever waits with the run's signal fails when it
 * fires, with the signal's reason or with an error of its own around it.
 */
export function isAbortFailure(failure: unknown, signal: AbortSignal): boolean {
  if (!signal.aborted) return false;
  const seen = new Set<unknown>();
  let link = readErrorOrigin(failure);
  while (link !== undefined && !seen.has(link)) {
    if (link === signal.reason) return true;
    if (ABORT_ERRORS.includes(readStringProperty(link, "name") ?? "")) return true;
    seen.add(link);
    link = readUnknownProperty(link, "cause");
  }
  return false;
}

export function throwIfAborted(signal: AbortSignal, workflowName: string): void {
  if (signal.aborted) throw createWorkflowAbortError(signal, workflowName);
}

/** The longest delay that a timer holds, about 25 days; a longer one would fire at once. */
const MAX_TIMER_DELAY_MS = 2 ** 31 - 1;

/** Aborts the run after that many milliseconds; nothing is armed without a positive limit. */
export function createWorkflowTimeout(
  timeoutMs: number | undefined,
  controller: AbortController,
): NodeJS.Timeout | undefined {
  if (!timeoutMs || !(timeoutMs > 0 && timeoutMs <= MAX_TIMER_DELAY_MS)) return undefined;
  return setTimeout(() => controller.abort(new WorkflowTimeoutError(timeoutMs)), timeoutMs);
}

export function clearWorkflowTimeout(timeout: NodeJS.Timeout | undefined): void {
  clearTimeout(timeout);
}

/** The limit that a run exceeded, when its signal was aborted by the time-out. */
export function readTimeoutMs(signal: AbortSignal): number | undefined {
  return signal.reason instanceof WorkflowTimeoutError ? signal.reason.timeoutMs : undefined;
}

/** A count given by a caller: rounded down, or absent when it sets no limit. */
export function normalizePositiveInteger(value: unknown): number | undefined {
  const isLimit = typeof value === "number" && Number.isFinite(value) && value > 0;
  return isLimit ? Math.floor(value) : undefined;
}
