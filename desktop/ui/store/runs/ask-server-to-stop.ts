import { apiClient, isApiSuccess } from "../../server/index.ts";
import { askAgain } from "../record/asking-again.ts";
import { noteDataOwner, showError } from "../record/index.ts";
import type { ProjectPlace } from "./request.ts";

/**
 * The run would go on while the server can't be reached, so it is asked until it has heard it. Answers whether the run
 * had ended before.
 */
export async function askServerToStop(place: ProjectPlace, runId: string): Promise<boolean> {
  const isSameOwner = noteDataOwner();
  const ask = () => apiClient.cancelRun(place.workflowId, runId);
  let answer: Awaited<ReturnType<typeof ask>> | undefined = await ask();
  if (answer.isUnanswered && isSameOwner()) {
    const takeBack = showError(answer.errMessage);
    answer = await askAgain(ask, ({ isUnanswered }) => !isUnanswered, isSameOwner);
    takeBack();
  }
  if (!answer || !isSameOwner()) return false;
  if (isApiSuccess(answer)) return !answer.data?.cancelled;
  showError(answer.errMessage);
  return false;
}
