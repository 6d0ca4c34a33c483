import type { LocalRunRecord } from "../../model/runs/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { askAgain } from "../record/asking-again.ts";
import { noteDataOwner, showError } from "../record/index.ts";
import { readRunAgain } from "./answered-elsewhere.ts";
import type { ProjectPlace } from "./request.ts";

/** The run would go on while the server can't be reached, so it is asked until it has heard it. */
export async function askServerToStop(
  place: ProjectPlace,
  runId: string,
  stopped: LocalRunRecord | null = null,
): Promise<void> {
  const isSameOwner = noteDataOwner();
  const ask = () => apiClient.cancelRun(place.workflowId, runId);
  let answer: Awaited<ReturnType<typeof ask>> | undefined = await ask();
  if (answer.isUnanswered && isSameOwner()) {
    const takeBack = showError(answer.errMessage);
    answer = await askAgain(ask, ({ isUnanswered }) => !isUnanswered, isSameOwner);
    takeBack();
  }
  if (!answer || !isSameOwner()) return;
  if (!isApiSuccess(answer)) showError(answer.errMessage);
  // It had ended before, whatever the page has said since.
  else if (stopped && !answer.data?.cancelled) await readRunAgain(place, stopped);
}
