import { isRecord } from "@orvanta/shared/json";
import {
  RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID,
  type WorkflowUserInputContext,
  type WorkflowUserInputResolved,
} from "orvanta/runner";
import { createCliError } from "../cli-error.ts";

/** Reads the answers that the user has given so far, oldest first. */
export function parseResolvedUserInputs(text: string): WorkflowUserInputResolved[] {
  const items: unknown = JSON.parse(text);
  if (!Array.isArray(items)) throw createCliError("resolvedInputsMustBeArray");
  return items.map((item) => {
    if (!isRecord(item)) throw createCliError("invalidResolvedInput");
    const { requestId, nodeName, values, submittedAt } = item;
    if (
      typeof requestId !== "string" ||
      typeof nodeName !== "string" ||
      typeof submittedAt !== "string" ||
      typeof values !== "object" ||
      values === null ||
      Number.isNaN(Date.parse(submittedAt))
    ) {
      throw createCliError("invalidResolvedInput");
    }
    return {
      requestId,
      nodeName,
      values: values as Record<string, unknown>,
      submittedAt: new Date(submittedAt),
    };
  });
}

/**
 * Answers a run's questions from the list. The first question without an answer ends the run as
 * waiting; the caller runs it again with that answer added.
 */
export function createCliUserInputContext(
  resolvedUserInputs: WorkflowUserInputResolved[],
  runId?: string,
): WorkflowUserInputContext {
  // Before the run's id stands the project's name, which may have changed while the run waited.
  const withoutName = (requestId: string) => {
    const nameEnd = runId ? requestId.indexOf(`:${runId}:`) : -1;
    return nameEnd < 0 ? requestId : requestId.slice(nameEnd);
  };
  return {
    [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: resolvedUserInputs.at(-1)?.requestId,
    getResolvedInput: (requestId) =>
      resolvedUserInputs.find((answer) => withoutName(answer.requestId) === withoutName(requestId)),
    requestInput: () => {
      throw createCliError("waitingForUserInput");
    },
  };
}
