import { readCurrentTime } from "@orvanta/shared/records";
import type { WorkflowVersionExecutionTargets } from "../projects/index.ts";
import { createPublishI18nText, type PreparationStage, type PublishText } from "./publish-text.ts";

export const PUBLISH_STEPS = ["saving", "uploading", "preparing", "publishing"] as const;

/** In this order. While one of them is under way, the user can stop. */
export type PublishStep = (typeof PUBLISH_STEPS)[number];

/** "prepared" ends a preparation that was found under way: its draft is ready, no version is published. */
export type PublishPhase = PublishStep | "prepared" | "success" | "failed" | "cancelled";

/** How far a publishing is. */
export interface PublishProgress {
  /** Also that of its runs of the command-line tool; "preparation-" and the job's id for one that was found. */
  requestId: string;
  /** The project's id changes when the server gives it one. */
  workflowId: string;
  workflowName: string;
  releaseLog: string;
  sourceMode: "bundled" | "source";
  executionTargets: WorkflowVersionExecutionTargets;
  phase: PublishPhase;
  /** The step in which a publishing has failed or was stopped. */
  resultPhase?: PublishStep;
  /** Per cent. */
  progress: number;
  title: PublishText;
  message: PublishText;
  errMessage?: PublishText;
  canCancel: boolean;
  startedAt: string;
  finishedAt?: string;
  /** Of the server's preparation. */
  jobId?: string;
  preparationStage?: PreparationStage;
  /** The published one. */
  version?: string;
}

export function createPublishProgress(
  publishing: Pick<
    PublishProgress,
    "requestId" | "workflowId" | "workflowName" | "releaseLog" | "sourceMode" | "executionTargets"
  >,
): PublishProgress {
  return {
    ...publishing,
    phase: "saving",
    progress: 12,
    title: createPublishI18nText("publishSavingTitle"),
    message: createPublishI18nText("publishSavingMessage"),
    canCancel: true,
    startedAt: readCurrentTime(),
  };
}

export function createPublishRequestId(projectId: string): string {
  const name = projectId.replace(/[^A-Za-z0-9_-]+/g, "-").slice(0, 36);
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, "0");
  return `publish-${/[^-]/.test(name) ? name : "workflow"}-${Date.now().toString(36)}-${random}`;
}

/** The step that is under way, or was when it ended. */
export function readPublishStepPhase({ phase, resultPhase }: PublishProgress): PublishStep {
  return PUBLISH_STEPS.find((step) => step === phase) ?? resultPhase ?? "uploading";
}

export type PublishStepState = "done" | "active" | "failed" | "cancelled" | "idle";

export function resolveStepState(progress: PublishProgress, step: PublishStep): PublishStepState {
  const { phase } = progress;
  if (phase === "success") return "done";
  const place = PUBLISH_STEPS.indexOf(step);
  if (phase === "prepared") return place < PUBLISH_STEPS.indexOf("publishing") ? "done" : "idle";
  const current = PUBLISH_STEPS.indexOf(readPublishStepPhase(progress));
  if (place !== current) return place < current ? "done" : "idle";
  return phase === "failed" || phase === "cancelled" ? phase : "active";
}
