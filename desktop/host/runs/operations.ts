import type { LocalRunRecord } from "../store/index.ts";
import type { LocalRunAnswer, LocalRunRequestOptions, UserInputSubmission } from "./types.ts";

/** Runs of the workflows of local projects. */
export interface RunOperations {
  /** Runs a workflow to its end, or until it asks the user; its events arrive meanwhile. */
  runLocalProject(
    projectId: string,
    args: string[],
    options?: LocalRunRequestOptions,
  ): Promise<LocalRunAnswer>;
  /** The end of a run that went on when the page opened: as `runLocalProject` tells it. */
  awaitLocalRun(requestId: string): Promise<LocalRunAnswer>;
  /** Answers the question that a run waits with; the run goes on as in `runLocalProject`. */
  submitLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    submission: UserInputSubmission,
  ): Promise<LocalRunAnswer>;
  /** Ends a run that waits with a question. */
  cancelLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    question: { requestId: string },
  ): Promise<{ cancelled: true; runRecord: LocalRunRecord }>;
}
