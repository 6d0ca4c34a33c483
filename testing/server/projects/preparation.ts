/** The work between the upload of a package and a draft that can run. */
import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { describeError } from "@orvanta/shared/errors";
import { renamePath } from "@orvanta/shared/rename";
import { extract } from "tar";
import type { ServerState } from "../state.ts";
import type { PreparationStage } from "./server-steps.ts";
import { draftFolder, findProjectFolder, type ExecutionTargets } from "./store.ts";

/**
 * The work changes this object in place, so whoever holds the job sees its progress without asking
 * for a new one.
 */
export interface PreparationJob {
  jobId: string;
  workflowId: string;
  status: "queued" | "preparing" | "success" | "failed";
  /**
   * Stays at the stage entered last, so a failed job shows how far it came.
   */
  stage: PreparationStage;
  failureReason?: string;
  /**
   * Set on success alone, with the targets that were given at the start.
   */
  result?: { executionTargets?: ExecutionTargets };
  executionTargets?: ExecutionTargets;
  createdAt: string;
  startedAt?: string;
  endedAt?: string;
}

export interface Preparation {
  job: PreparationJob;
  /** Settles with the job; a failure is told by the job alone. */
  done: Promise<void>;
}

/** Stores a body of any size as a file. */
export async function receiveArchive(state: ServerState, request: Request): Promise<string> {
  const folder = path.join(state.dataDir, "uploads");
  const archive = path.join(folder, `${randomUUID()}.tgz`);
  await mkdir(folder, { recursive: true });
  // The body flows to the disk piece by piece instead of being gathered in memory, and the path is
  // returned only when the file is complete.
  await pipeline(Readable.fromWeb(request.body as never), createWriteStream(archive));
  return archive;
}

/**
 * Returns without waiting for the preparation: the work starts at once but gives way at its first
 * await, before the status turns to "preparing". Progress is then read from the job in
 * state.preparations.
 */
export function startPreparation(
  state: ServerState,
  workflowId: string,
  archive: string,
  executionTargets?: ExecutionTargets,
): PreparationJob {
  const job: PreparationJob = {
    jobId: randomUUID(),
    workflowId,
    status: "queued",
    stage: "queued",
    executionTargets,
    createdAt: new Date().toISOString(),
  };
  // Catches what the steps throw and writes it to the job, which is why the promise kept as done
  // doesn't reject for a failed package. The end time is set in both cases.
  const work = async () => {
    try {
      await state.beforeStep("queued");
      job.status = "preparing";
      job.startedAt = new Date().toISOString();
      await prepareDraft(state, workflowId, archive, (stage) => (job.stage = stage));
      job.result = { executionTargets };
      job.status = "success";
    } catch (failure) {
      job.failureReason = describeError(failure);
      job.status = "failed";
    }
    job.endedAt = new Date().toISOString();
  };
  state.preparations.set(job.jobId, { job, done: work() });
  return job;
}

/** Puts a package in the place of the draft, when it holds a project that can run. */
export async function prepareDraft(
  state: ServerState,
  workflowId: string,
  archive: string,
  onStage: (stage: PreparationStage) => void = () => {},
): Promise<void> {
  // The stage is announced before the wait, so a step that is held up or fails there is already
  // the one the job shows.
  const enter = async (stage: PreparationStage) => {
    onStage(stage);
    await state.beforeStep(stage);
  };
  // Each preparation unpacks into a folder of its own, so two at once don't mix, and the draft
  // stays untouched until the package has been inspected.
  const staging = path.join(state.dataDir, "uploads", randomUUID());
  try {
    await enter("extracting");
    await extractArchive(archive, staging);
    const projects = path.join(staging, "workspace", "workflow");
    const workflowDir = findProjectFolder(projects, workflowId);

    // A project here has no dependencies but the runtime.
    await enter("installing");
    await enter("bundling");
    const { inspectLocalWorkflowStructure } = await import("orvanta");
    // Whatever this throws ends the preparation while the old draft is still in its place.
    inspectLocalWorkflowStructure({ workflowDir });

    await enter("committing");
    const draft = draftFolder(state, workflowId);
    // A folder can't be renamed onto one that holds files, so the old draft has to go first. This
    // comes after the checks because there is no way back to it.
    await rm(draft, { recursive: true, force: true, maxRetries: 3 });
    await renamePath(projects, draft);
  } finally {
    // Needed after success too, since the rename takes only the projects out of the staging
    // folder. With force, a path that is already gone is no failure.
    await rm(staging, { recursive: true, force: true, maxRetries: 3 });
    await rm(archive, { force: true });
  }
}

/**
 * The target folder has to exist before tar can unpack into it. In strict mode the warnings of tar
 * become errors, so a damaged archive fails rather than leaving part of a project.
 */
export async function extractArchive(archive: string, folder: string): Promise<void> {
  await mkdir(folder, { recursive: true });
  await extract({ file: archive, cwd: folder, strict: true });
}
