import type { LocalRunRecord } from "../store/index.ts";
import type { LocalRunRequestOptions, LocalRunResult, UserInputSubmission } from "./types.ts";

/** Runs of the workflows of local projects. */
export interface RunOperations {
  /** Runs a workflow to its end, or until it asks the user; its events arrive meanwhile. */
  runLocalProject(
    projectId: string,
    args: string[],
    options?: LocalRunRequestOptions,
  ): Promise<LocalRunResult>;
  /** Answers the question that a run waits with; the run goes on as in `runLocalProject`. */
  submitLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    submission: UserInputSubmission,
  ): Promise<LocalRunResult>;
  /** Ends a run that waits with a question. */
  cancelLocalWorkflowUserInput(
    projectId: string,
    runId: string,
    question: { requestId: string },
  ): Promise<{ cancelled: true; runRecord: LocalRunRecord }>;
}
