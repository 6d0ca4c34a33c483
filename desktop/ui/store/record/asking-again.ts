/** For what the server can't tell yet, or does not get to hear: it is asked again, less and less often. */
import {
  normalizeStoredRuns,
  normalizeWorkflowRunRecord,
  RUN_LIST_LENGTH,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 15_000;

/** A connection may be dead without a word, and a list of runs is short. */
const LIST_MS = 10_000;

/** The answer that settles it. Nothing when nobody wants to know it any more. */
export async function askAgain<Answer extends ApiResponse>(
  ask: () => Promise<Answer>,
  isSettled: (answer: Answer) => boolean,
  isWanted: () => boolean,
): Promise<Answer | undefined> {
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (!isWanted()) return undefined;
    const answer = await ask();
    if (!isWanted()) return undefined;
    if (isSettled(answer)) return answer;
  }
}

/** The same for the newest runs of a project. */
export function askForRunsAgain(
  projectId: string,
  isSettled: (answer: ApiResponse) => boolean,
  isWanted: () => boolean,
): Promise<ApiResponse | undefined> {
  const ask = () =>
    apiClient.listRuns(projectId, RUN_LIST_LENGTH, { signal: AbortSignal.timeout(LIST_MS) });
  return askAgain(ask, isSettled, isWanted);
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
    () => apiClient.getRun(projectId, runId),
    (answer) => !goesOn(answer),
    isWanted,
  );
}

/** The same for whoever needs the end alone: a report may be large, and is read when the list tells of an end. */
export async function awaitUnseenRun(projectId: string, runId: string, isWanted: () => boolean) {
  const goesOn = ({ isUnanswered, data }: ApiResponse) =>
    isUnanswered ||
    normalizeStoredRuns(data, projectId).some(
      (run) => run.runId === runId && run.status === "running",
    );
  await askForRunsAgain(projectId, (answer) => !goesOn(answer), isWanted);
  return awaitUntoldRun(projectId, runId, isWanted);
}
