/** The server's work between the upload of a package and a draft that can run. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { readCurrentTime } from "@orvanta/shared/records";
import {
  createPublishFailureText,
  createPublishI18nText,
  formatPreparationStage,
  formatPublishProgressText,
  type PublishProgress,
} from "../../model/publishing/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ServerPreparationJob,
} from "../../server/index.ts";
import { isPublishRequestCurrent, updatePublishProgress } from "./progress.ts";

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

/** The jobs that are followed already. */
const monitoredJobs = new Set<string>();

/** Follows a job that was found under way, such as after a reload, to its end. */
export async function monitorRestoredPreparation(
  { jobId, workflowId }: ServerPreparationJob,
  name: string,
): Promise<void> {
  if (monitoredJobs.has(jobId)) return;
  monitoredJobs.add(jobId);
  const requestId = `preparation-${jobId}`;
  const show = (patch: Partial<PublishProgress>) => {
    if (isPublishRequestCurrent(requestId)) updatePublishProgress({ requestId, ...patch });
  };
  const answer = await waitForServerPreparation({
    workflowId,
    jobId,
    onJob({ stage }) {
      show({
        phase: "preparing",
        progress: 66,
        title: createPublishI18nText("serverPreparingProject"),
        message: formatPreparationStage(stage),
        preparationStage: stage,
        canCancel: true,
      });
    },
  });
  monitoredJobs.delete(jobId);
  const end = { canCancel: false, finishedAt: readCurrentTime() };
  if (isApiSuccess(answer)) {
    show({
      ...end,
      phase: "prepared",
      progress: 75,
      title: createPublishI18nText("serverPreparationComplete"),
      message: createPublishI18nText("serverDraftPrepared", { name }),
    });
    return;
  }
  const failure = createPublishFailureText(answer.errMessage, answer.data);
  show({
    ...end,
    phase: "failed",
    resultPhase: "preparing",
    progress: 100,
    title: createPublishI18nText("serverPreparationFailed"),
    message: failure,
    errMessage: failure,
  });
}
