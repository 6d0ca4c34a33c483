/** The server's work between the upload of a package and a draft that can run. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { formatPreparationStage, formatPublishProgressText } from "../../model/publishing/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ServerPreparationJob,
} from "../../server/index.ts";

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
  for (;;) {
    const answer = await apiClient.getPreparation(workflowId, jobId, { signal });
    const { data: job } = answer;
    if (!isApiSuccess(answer)) return answer;
    if (job) onJob?.(job);
    if (!job || job.status === "success" || job.status === "failed") return readOutcome(job);
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    if (signal?.aborted) {
      return { errCode: 499, errMessage: translateDesktop("requestCancelled") };
    }
  }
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
