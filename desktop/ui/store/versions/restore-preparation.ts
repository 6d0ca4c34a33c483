import { readStoredRecord, storeText } from "@orvanta/shared/browser-storage";
import {
  createDefaultWorkflowVersionExecutionTargets,
  createPublishFailureText,
  createPublishI18nText,
  createPublishProgress,
  createPublishRawText,
  formatPreparationStage,
  readWorkflowVersionExecutionTargets,
  type PreparationStage,
  type PublishProgress,
} from "../../model/publishing/index.ts";
import { isApiSuccess, type ServerPreparationJob } from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { waitForServerPreparation } from "./preparation.ts";
import {
  endPublishProgress,
  failPublishProgress,
  isPublishRequestCurrent,
  updatePublishProgress,
} from "./progress.ts";

/** Begins the request id of what was not begun here; the job's id follows. */
const RESTORED = "preparation-";

const STORAGE_KEY = "orvanta:closed-preparations:v1";

/** By project, the job whose failure the user has closed last: the server tells of it until there is another one. */
let closedFailures = readStoredRecord(STORAGE_KEY);

/** To be called with whatever publishing the user closes. */
export function noteClosedPreparation({ phase, workflowId, jobId }: PublishProgress): void {
  // Of one that they no longer wait for, they have yet to hear.
  if (phase !== "failed" || !jobId) return;
  closedFailures = { ...closedFailures, [workflowId]: jobId };
  storeText(STORAGE_KEY, JSON.stringify(closedFailures));
}

/**
 * Shows a preparation that goes on without this window, or that has failed: it was begun before the window, or
 * from another machine. What the user does or has done here themselves stays in sight.
 */
export function restorePreparation(job: ServerPreparationJob, workflowName: string): void {
  const { status, workflowId, jobId } = job;
  const { publishProgress } = useDesktopStore.getState();
  const isOwn = publishProgress?.canCancel && !publishProgress.requestId.startsWith(RESTORED);
  if (status === "success" || isOwn || publishProgress?.workflowId === workflowId) return;
  if (status === "failed" && closedFailures[workflowId] === jobId) return;
  const progress: PublishProgress = {
    ...createPublishProgress({
      requestId: `${RESTORED}${jobId}`,
      workflowId,
      workflowName,
      releaseLog: "",
      sourceMode: "bundled",
      executionTargets: readExecutionTargets(job),
    }),
    jobId,
    startedAt: job.startedAt ?? job.createdAt,
    finishedAt: job.endedAt,
  };
  useDesktopStore.setState({ publishProgress: { ...progress, ...describeJob(job) } });
  if (status !== "failed") void monitorRestoredPreparation(job, workflowName);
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
  const requestId = `${RESTORED}${jobId}`;
  const answer = await waitForServerPreparation({
    workflowId,
    jobId,
    onJob({ stage }) {
      if (!isPublishRequestCurrent(requestId)) return;
      updatePublishProgress({ requestId, ...describeStage(stage) });
    },
  });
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
  const failure = createPublishFailureText(answer.errMessage, answer.data);
  failPublishProgress(requestId, "preparing", "serverPreparationFailed", failure);
}

function describeStage(stage: PreparationStage) {
  return {
    phase: "preparing",
    progress: 66,
    title: createPublishI18nText("serverPreparingProject"),
    message: formatPreparationStage(stage),
    preparationStage: stage,
    canCancel: true,
  } as const;
}

function describeJob({ status, stage, failureReason }: ServerPreparationJob) {
  if (status !== "failed") return describeStage(stage);
  const reason = failureReason
    ? createPublishRawText(failureReason)
    : createPublishI18nText("noFailureReason");
  return {
    phase: "failed",
    resultPhase: "preparing",
    progress: 100,
    title: createPublishI18nText("serverPreparationFailed"),
    message: createPublishI18nText("preparationStageFailedReason", {
      stage: formatPreparationStage(stage),
      reason,
    }),
    errMessage: reason,
    preparationStage: stage,
    canCancel: false,
  } as const;
}

function readExecutionTargets({ workflowId, executionTargets, result }: ServerPreparationJob) {
  const project = useDesktopStore.getState().workflows.find(({ id }) => id === workflowId);
  const projectType = project?.projectType ?? "workflow";
  try {
    const targets = executionTargets ?? result?.executionTargets;
    return readWorkflowVersionExecutionTargets(targets, "bundled", projectType);
  } catch {
    // Of a later server, perhaps. They are told, not used.
    return createDefaultWorkflowVersionExecutionTargets(projectType);
  }
}
