/** Starts runs of projects, carries them to their end, and stops them. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isPendingRunOf } from "@orvanta/shared/live-runs";
import { createId } from "@orvanta/shared/records";
import {
  abortServerRun,
  createCancelledLocalRunRecord,
  findRuntimeEventRunRecord,
  isRunOpen,
  readWorkflowRunRequestId,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { ensureSavedBeforeAction, hasUnsavedChanges } from "../files/index.ts";
import { showRun } from "../history/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { startLocalRun } from "./local-runs.ts";
import {
  createPendingRun,
  readProjectPlace,
  type RunActionOptions,
  type RunRequest,
} from "./request.ts";
import { flushPendingRuntimeEvents } from "./runtime-events.ts";
import { startServerRun } from "./server-runs.ts";
import { updateRun } from "./update-run.ts";
import { answeredRuns, cancelPendingUserInputRun } from "./user-input.ts";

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
  // What runs is what is saved.
  const action = translateDesktop("actionRunProject");
  if (hasUnsavedChanges() && !(await ensureSavedBeforeAction(action, { needsFiles: true }))) return;
  if (!isOpen()) return;
  const { structure } = useDesktopStore.getState();
  const request = { workflowId, source, requestId: createId("run") };
  const pending = createPendingRun(request, {
    args,
    entrypointId: entrypointId ?? structure?.structure.defaultEntrypoint,
  });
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

/**
 * The run counts as stopped at once; the host's record follows when its process has ended. One that waits for
 * its user is given up.
 */
export async function cancelWorkflowRun(runId: string, options?: RunActionOptions): Promise<void> {
  flushPendingRuntimeEvents();
  const { workflowId, source } = readProjectPlace(options);
  const live = findRuntimeEventRunRecord(useDesktopStore.getState(), workflowId, { runId }, source);
  if (live?.status === "waiting_for_input" && !answeredRuns.has(live)) {
    return cancelPendingUserInputRun(runId, undefined, options).catch(showError);
  }
  if (!live || !isRunOpen(live)) return;
  // A server also stops what another page has started.
  const requestId = readWorkflowRunRequestId(live) ?? (source === "server" ? runId : undefined);
  if (!requestId) return;
  const cancelled = createCancelledLocalRunRecord(live, { message: "user_cancelled" });
  updateRun({ workflowId, source, requestId }, cancelled);
  if (source === "server") {
    abortServerRun(requestId);
    // Without an id of its own, the run has not begun.
    if (!isPendingRunOf(live)) await apiClient.cancelRun(workflowId, live.runId);
    return;
  }
  await window.orvantaDesktop.cancelOrvantaCli(requestId).catch(() => {
    // The run's own answer tells how it has ended.
  });
}
