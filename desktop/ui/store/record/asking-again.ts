/** For what the server can't tell yet, or does not get to hear: it is asked again, less and less often. */
import { normalizeWorkflowRunRecord, type LocalRunRecord } from "../../model/runs/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 15_000;

/** A connection may be dead without a word. What takes its time, such as a large report, gets more with each try. */
const PAUSES_TO_ANSWER = 10;

/** The answer that settles it. Nothing when nobody wants to know it any more. */
export async function askAgain<Answer extends ApiResponse>(
  ask: (signal: AbortSignal) => Promise<Answer>,
  isSettled: (answer: Answer) => boolean,
  isWanted: () => boolean,
): Promise<Answer | undefined> {
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (!isWanted()) return undefined;
    const answer = await ask(AbortSignal.timeout(PAUSES_TO_ANSWER * pause));
    if (!isWanted()) return undefined;
    if (isSettled(answer)) return answer;
  }
}

/**
 * For a run that goes on and of which nobody tells this page: the server's answer when it no longer does, or the
 * server's refusal. Until then, `show` gets the run as it stands.
 */
export function awaitUntoldRun(
  projectId: string,
  runId: string,
  isWanted: () => boolean,
  show: (run: LocalRunRecord) => void = () => {},
): Promise<ApiResponse<Record<string, unknown>> | undefined> {
  const goesOn = (answer: ApiResponse) => {
    if (answer.isUnanswered) return true;
    const run = normalizeWorkflowRunRecord(answer.data, projectId);
    if (!isApiSuccess(answer) || run?.status !== "running") return false;
    show(run);
    return true;
  };
  return askAgain(
    (signal) => apiClient.getRun(projectId, runId, { signal }),
    (answer) => !goesOn(answer),
    isWanted,
  );
}
