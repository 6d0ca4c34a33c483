/** The server's work between the upload of a package and a draft that can run. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { formatPreparationStage, formatPublishProgressText } from "../../model/publishing/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ServerPreparationJob,
} from "../../server/index.ts";
import { noteDataOwner } from "../record/index.ts";

const POLL_MS = 750;

/** A server that can't be reached is asked less and less often, down to this. */
const LONGEST_PAUSE_MS = 15_000;

/**
 * Asks until the job has ended, however long that takes: the server works on it, whether it can be reached or
 * not. The answer's data is the job's result.
 */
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
  const isSameOwner = noteDataOwner();
  let pause = POLL_MS;
  for (;;) {
    const answer = await apiClient.getPreparation(workflowId, jobId, { signal });
    const { data: job } = answer;
    if (answer.isUnanswered) {
      pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
    } else {
      pause = POLL_MS;
      if (!isApiSuccess(answer)) return answer;
      if (job) onJob?.(job);
      if (!job || job.status === "success" || job.status === "failed") return readOutcome(job);
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (signal?.aborted || !isSameOwner()) {
      return { errCode: 499, errMessage: translateDesktop("requestCancelled") };
    }
  }
}

/** Whether another upload has come since: the server would publish that one in the place of this. */
export async function isUploadReplaced({
  workflowId,
  jobId,
  signal,
}: {
  workflowId: string;
  jobId: string;
  signal?: AbortSignal;
}): Promise<boolean> {
  const { errCode, data: latest } = await apiClient.getLatestPreparation(workflowId, { signal });
  // A server that doesn't say keeps nobody from publishing.
  if (errCode !== 0 || !latest) return false;
  return latest.jobId !== jobId && latest.status !== "failed";
}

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
