/*
 * Turns a preparation job reported by the server into the same `publishProgress` that a
 * publication begun here uses. `restorePreparation` decides whether the job may take that single
 * place, builds the record under a marked request id and hands unfinished jobs to the monitor. The
 * mark is what later tells a restored record from one of this window's own.
 */
import {
  createDefaultWorkflowVersionExecutionTargets,
  createPublishI18nText,
  createPublishProgress,
  createPublishRawText,
  formatPreparationStage,
  readWorkflowVersionExecutionTargets,
  type PublishProgress,
} from "../../model/publishing/index.ts";
import type { ServerPreparationJob } from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { monitorRestoredPreparation } from "./preparation.ts";

/**
 * Shows a preparation that goes on without this window, or that has failed: it was begun before the window, or
 * from another machine. What the user does or has done here themselves stays in sight.
 */
export function restorePreparation(job: ServerPreparationJob, workflowName: string): void {
  const { status, workflowId, jobId } = job;
  const { publishProgress } = useDesktopStore.getState();
  // A publication begun here that can still be cancelled keeps its place. A restored one, or one
  // that has ended, gives way unless it concerns the same project.
  const isOwn = publishProgress?.canCancel && !isRestored(publishProgress);
  if (status === "success" || isOwn || publishProgress?.workflowId === workflowId) return;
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
    preparationStage: job.stage,
    startedAt: job.startedAt ?? job.createdAt,
    finishedAt: job.endedAt,
  };
  // `describeJob` is spread last so that its phase, texts and, for a failed job, `canCancel:
  // false` override the defaults of a new record.
  useDesktopStore.setState({ publishProgress: { ...progress, ...describeJob(job) } });
  if (status !== "failed") void monitorRestoredPreparation(job, workflowName);
}

/**
 * Job "42" gets the request id "preparation-42". `isRestored` relies on this prefix, so ids of
 * other requests must not begin with it.
 */
const RESTORED = "preparation-";

export function isRestored({ requestId }: PublishProgress): boolean {
  return requestId.startsWith(RESTORED);
}

function describeJob({ status, stage, failureReason }: ServerPreparationJob) {
  if (status !== "failed") {
    return {
      phase: "preparing",
      progress: 66,
      title: createPublishI18nText("serverPreparingProject"),
      message: formatPreparationStage(stage),
    } as const;
  }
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
    canCancel: false,
  } as const;
}

/**
 * The job's own targets come before those in its result. A project that isn't in the list is read
 * as a "workflow".
 */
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
