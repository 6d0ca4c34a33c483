import { readFilledString } from "@orvanta/shared/json";
import type { WorkflowRuntimeEvent, WorkflowRuntimeEventSink } from "../core/events/index.ts";
import type { WorkflowUserInputContext } from "../core/user-input/types.ts";

/** The member of a user-input context that names the answer from which a run resumes. */
export const RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID =
  "__workflowResumeRuntimeEventAfterRequestId" satisfies keyof WorkflowUserInputContext;

const TERMINAL_EVENTS: WorkflowRuntimeEvent["type"][] = [
  "workflow_succeeded",
  "workflow_failed",
  "workflow_aborted",
  "workflow_timed_out",
];

export function readResumeRequestId(
  userInput: WorkflowUserInputContext | undefined,
): string | undefined {
  return readFilledString(userInput?.[RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]);
}

/**
 * A resumed run replays everything up to the newest answer. Earlier attempts have reported those
 * events, so they are withheld until the answer is used or the run ends. To readers the answer leaves
 * no question open, so one that still is comes again behind it; and of questions that are asked side by
 * side, an earlier answer may be used only then.
 */
export function createResumeAwareRuntimeEventHandler(
  onRuntimeEvent: WorkflowRuntimeEventSink | undefined,
  resumeRequestId: string | undefined,
): WorkflowRuntimeEventSink | undefined {
  if (!onRuntimeEvent || resumeRequestId === undefined) return onRuntimeEvent;
  let isReplaying = true;
  let question: WorkflowRuntimeEvent | undefined;
  let newestAnswerMs = 0;
  return async (event) => {
    const isAnswer = event.type === "user_input_resolved";
    const answerMs = isAnswer ? new Date(event.submittedAt).getTime() : Infinity;
    if (answerMs < newestAnswerMs) return;
    if (!isReplaying) return onRuntimeEvent(event);
    const isAwaitedAnswer = isAnswer && event.requestId === resumeRequestId;
    if (event.type === "user_input_requested") question = event;
    if (!isAwaitedAnswer && !TERMINAL_EVENTS.includes(event.type)) return;
    isReplaying = false;
    if (isAwaitedAnswer) newestAnswerMs = answerMs;
    await onRuntimeEvent(event);
    if (isAwaitedAnswer && question) await onRuntimeEvent(question);
  };
}
