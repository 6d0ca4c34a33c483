/** Runs of local projects: the host runs them, tells what happens, and keeps their records. */
import { getCurrentLocale, translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { readCurrentTime } from "@orvanta/shared/records";
import type { LocalRunAnswer } from "../../../host/runs/types.ts";
import { readWorkflowToolPermissionPolicies } from "../../model/conversations/index.ts";
import {
  createFallbackLocalRunReport,
  normalizeWorkflowRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { checkRefusal } from "../connection/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import type { RunRequest } from "./request.ts";
import { awaitRunEnd } from "./run-ends.ts";
import { failRun, updateRun } from "./update-run.ts";

/** The message of a conversation in which the run answers is named by its id. */
export function startLocalRun(
  request: RunRequest,
  pending: LocalRunRecord,
  answerMessageId?: string,
): Promise<LocalRunRecord> {
  const { args, entrypointId, entrypointTitle, conversationId, external } = pending;
  const { workflowId, requestId } = request;
  const answer = window.orvantaDesktop.runLocalProject(workflowId, args, {
    entrypointId,
    entrypointTitle,
    conversationId,
    answerMessageId,
    requestId,
    assistantTarget: external?.assistantTarget,
    assistantTargetProjectId: external?.assistantTargetProjectId,
    toolPermissionPolicies: readWorkflowToolPermissionPolicies(useDesktopStore.getState(), {
      workflowId,
      conversationId,
      entrypointId,
    }),
    runtimeLocale: getCurrentLocale(),
  });
  return followStartedRun(request, pending, answer);
}

/** A run that could not even start ends as a failed one. */
export async function followStartedRun(
  request: RunRequest,
  started: LocalRunRecord,
  answer: Promise<LocalRunAnswer>,
): Promise<LocalRunRecord> {
  try {
    return await followLocalRun(request, started, answer);
  } catch (error) {
    return failRun(request, started, translateOrvantaError(error));
  }
}

/** Waits for the host's answer about a run. Its record takes the place of what the page has gathered. */
export async function followLocalRun(
  request: RunRequest,
  started: LocalRunRecord,
  answer: Promise<LocalRunAnswer>,
): Promise<LocalRunRecord> {
  const { runRecord, storageFailure, ...result } = await awaitRunEnd(request.requestId, answer);
  // Its process may stay, and say more.
  const stored = runRecord && { ...result, ...runRecord, hasLongLogs: true };
  const record =
    normalizeWorkflowRunRecord(stored, request.workflowId, { allowLocalReportStored: true }) ??
    createUnstoredRun(started, result);
  updateRun(request, record);
  // It may have asked the server for something, with a key that is good no more.
  if (record.status === "failed") void checkRefusal();
  if (storageFailure) {
    showError(translateDesktop("runNotStored", { reason: storageFailure }));
  }
  return record;
}

/** For a run that was stopped before it had begun: the host keeps nothing of it. */
function createUnstoredRun(started: LocalRunRecord, result: LocalRunAnswer): LocalRunRecord {
  const { exitCode, stdout, stderr } = result;
  const report = createFallbackLocalRunReport({
    ...started,
    ...result,
    startedAt: started.createdAt,
    endedAt: readCurrentTime(),
  });
  const { runId, status, durationMs } = report;
  return { ...started, runId, status, durationMs, exitCode, stdout, stderr, report };
}
