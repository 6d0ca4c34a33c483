import { readWorkflowRunRequestId, type LocalRunRecord } from "../../model/runs/index.ts";

/** Records with a question that is being answered. They show it until the run tells that it goes on. */
export const answeredRuns = new WeakSet<LocalRunRecord>();

/** The runs of which the end has not been told yet, by request. */
const ends = new Map<string, Promise<unknown>>();

/** Notes that the run of this request goes on until the answer is there. */
export async function awaitRunEnd<Answer>(
  requestId: string,
  answer: Promise<Answer>,
): Promise<Answer> {
  ends.set(requestId, answer);
  try {
    return await answer;
  } finally {
    ends.delete(requestId);
  }
}

/** Whether this page will hear how the run ends. */
export function isRunFollowed(run: LocalRunRecord | null): boolean {
  return ends.has(readWorkflowRunRequestId(run) ?? "");
}

/**
 * A question is shown as soon as it is asked, a moment before the run has ended and can be answered.
 * Settles when that is done.
 */
export async function waitForRunEnd(run: LocalRunRecord): Promise<void> {
  await ends.get(readWorkflowRunRequestId(run) ?? "")?.catch(() => {
    // Whoever follows the run tells of it.
  });
}
