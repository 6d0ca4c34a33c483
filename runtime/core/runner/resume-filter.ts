import { readFilledString } from "@orvanta/shared/json";
import type { WorkflowRuntimeEvent, WorkflowRuntimeEventSink } from "../events/index.ts";
import type { WorkflowUserInputContext } from "../user-input/types.ts";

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
 * events, so they are withheld until the answer is used or the run ends.
 */
export function createResumeAwareRuntimeEventHandler(
  onRuntimeEvent: WorkflowRuntimeEventSink | undefined,
  resumeRequestId: string | undefined,
): WorkflowRuntimeEventSink | undefined {
  if (!onRuntimeEvent || resumeRequestId === undefined) return onRuntimeEvent;
  let isReplaying = true;
  return (event) => {
    if (isReplaying) {
      const isAwaitedAnswer =
        event.type === "user_input_resolved" && event.requestId === resumeRequestId;
      if (!isAwaitedAnswer && !TERMINAL_EVENTS.includes(event.type)) return undefined;
      isReplaying = false;
    }
    return onRuntimeEvent(event);
  };
}
