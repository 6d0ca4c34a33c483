/** Starts runs of projects, and carries them to their end. */
import { createId } from "@orvanta/shared/records";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import { ensureSavedBeforeRun, hasUnsavedChanges } from "../files/index.ts";
import { showRun } from "../history/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";
import { noteStartedFiles } from "./entered-values.ts";
import { startLocalRun } from "./local-runs.ts";
import { createPendingRun, readProjectPlace, type RunRequest } from "./request.ts";
import { startServerRun } from "./server-runs.ts";
import { updateRun } from "./update-run.ts";

/**
 * Runs the open project; without an entrypoint, its default one. Settles when the run has ended or waits for
 * the user. The store shows it from the first moment.
 */
export async function run(
  args: string[],
  { entrypointId }: { entrypointId?: string } = {},
): Promise<void> {
  const { workflowId, source } = readProjectPlace();
  if (!workflowId) return;
  const isOpen = noteOpenProject();
  if (hasUnsavedChanges() && !(await ensureSavedBeforeRun())) return;
  if (!isOpen()) return;
  const { structure } = useDesktopStore.getState();
  const request = { workflowId, source, requestId: createId("run") };
  const pending = createPendingRun(request, {
    args,
    entrypointId: entrypointId ?? structure?.structure.defaultEntrypoint,
  });
  noteStartedFiles(args);
  showRun(pending);
  await startRun(request, pending);
}

/**
 * Answers the record of the run's end, also when it could not start. The message of a conversation in which
 * the run answers is named by its id.
 */
export function startRun(
  request: RunRequest,
  pending: LocalRunRecord,
  answerMessageId?: string,
): Promise<LocalRunRecord> {
  updateRun(request, pending);
  return request.source === "server"
    ? startServerRun(request, pending)
    : startLocalRun(request, pending, answerMessageId);
}
