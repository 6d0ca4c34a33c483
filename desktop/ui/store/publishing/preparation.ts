/** The server's work between the upload of a package and a draft that can run. */
import { translateDesktop } from "@orvanta/shared/i18n";
import {
  createPublishFailureText,
  createPublishI18nText,
  formatPreparationStage,
  formatPublishProgressText,
} from "../../model/publishing/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ServerPreparationJob,
} from "../../server/index.ts";
import { endPublishProgress, isPublishRequestCurrent, updatePublishProgress } from "./progress.ts";

/**
 * Counted from the end of one answer to the next question, so requests for a job don't overlap.
 */
const POLL_MS = 750;

/** Asks until the job has ended, however long that takes. The answer's data is the job's result. */
export async function waitForServerPreparation({
  workflowId,
  jobId,
  signal,
  onJob,
}: {
  workflowId: string;
  jobId: string;
  signal?: AbortSignal;
  onJob?: (job: ServerPreparationJob) => void;
}): Promise<ApiResponse> {
  // Ends on a failed request, a missing job, a final status or an abort; there is no limit on the
  // rounds.
  for (;;) {
    const answer = await apiClient.getPreparation(workflowId, jobId, { signal });
    const { data: job } = answer;
    if (!isApiSuccess(answer)) return answer;
    // Also called with the final state, before the outcome is read.
    if (job) onJob?.(job);
    if (!job || job.status === "success" || job.status === "failed") return readOutcome(job);
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    // The timer doesn't listen to the signal, so an abort during the pause is noticed when its 750
    // ms are over, before another request goes out.
    if (signal?.aborted) {
      return { errCode: 499, errMessage: translateDesktop("requestCancelled") };
    }
  }
}

/**
 * A job that is missing, or that succeeded without a result, becomes a 500 like a failed one. The
 * job goes along as data; a failed one also gives its stage and reason in the message.
 */
function readOutcome(job?: ServerPreparationJob): ApiResponse {
  if (job?.status === "success" && job.result) {
    return { errCode: 0, errMessage: "", data: job.result };
  }
  const errMessage =
    job?.status === "failed"
      ? translateDesktop("preparationStageFailedReason", {
          stage: formatPublishProgressText(formatPreparationStage(job.stage)),
          reason: job.failureReason || translateDesktop("noFailureReason"),
        })
      : translateDesktop("preparationMissingResult");
  return { errCode: 500, errMessage, data: job };
}

/** The jobs that are followed already. */
const monitoredJobs = new Set<string>();

/** Follows a job that was found under way, such as after a reload, to its end. */
export async function monitorRestoredPreparation(
  { jobId, workflowId }: ServerPreparationJob,
  name: string,
): Promise<void> {
  // A second call for the same job returns at once and doesn't wait for its end.
  if (monitoredJobs.has(jobId)) return;
  monitoredJobs.add(jobId);
  // The progress in the store must already carry this id, such as "preparation-a1" for job "a1",
  // or nothing below is shown.
  const requestId = `preparation-${jobId}`;
  // Without a signal the polling goes on until the job ends, even when the user has stopped
  // watching.
  const answer = await waitForServerPreparation({
    workflowId,
    jobId,
    onJob({ stage }) {
      // updatePublishProgress compares just the id, which a cancelled progress keeps. Without this
      // check a late stage would turn "cancelled" back into "preparing".
      if (!isPublishRequestCurrent(requestId)) return;
      updatePublishProgress({
        requestId,
        phase: "preparing",
        progress: 66,
        title: createPublishI18nText("serverPreparingProject"),
        message: formatPreparationStage(stage),
        preparationStage: stage,
        canCancel: true,
      });
    },
  });
  // Freed before the check below, so that a job whose display was closed can be followed again.
  monitoredJobs.delete(jobId);
  if (!isPublishRequestCurrent(requestId)) return;
  if (isApiSuccess(answer)) {
    endPublishProgress({
      requestId,
      phase: "prepared",
      progress: 75,
      title: createPublishI18nText("serverPreparationComplete"),
      message: createPublishI18nText("serverDraftPrepared", { name }),
    });
    return;
  }
  // The same text serves as the message and as the error; resultPhase keeps the step at which it
  // ended.
  const failure = createPublishFailureText(answer.errMessage, answer.data);
  endPublishProgress({
    requestId,
    phase: "failed",
    resultPhase: "preparing",
    title: createPublishI18nText("serverPreparationFailed"),
    message: failure,
    errMessage: failure,
  });
}
