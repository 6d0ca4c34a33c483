/** Runs of server projects: the server runs and keeps them, and streams what happens. */
import { isRecord } from "@orvanta/shared/json";
import { readReportConversationId, readRunEnd } from "@orvanta/shared/live-runs";
import { readCurrentTime } from "@orvanta/shared/records";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import { readWorkflowToolPermissionPolicies } from "../../model/conversations/index.ts";
import {
  clearServerRunAbortController,
  createCancelledLocalRunRecord,
  createServerRunAbortController,
  isWorkflowExecutionReportWire,
  normalizeWorkflowRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import {
  apiClient,
  createFailedResponse,
  createWorkflowRunError,
  readWorkflowRunError,
} from "../../server/index.ts";
import { awaitUntoldRun } from "../record/asking-again.ts";
import { noteDataOwner, showError, useDesktopStore } from "../record/index.ts";
import { waitFor } from "../record/server-wait.ts";
import { readConversations } from "../turns/index.ts";
import type { RunRequest } from "./request.ts";
import { awaitAnswer, type SendRun } from "./run-connection.ts";
import { awaitRunEnd } from "./run-ends.ts";
import { failRun, findLiveRun, updateRun } from "./update-run.ts";

/** Settles with the run as it has ended or waits, also when it could not run. */
export function startServerRun(
  request: RunRequest,
  pending: LocalRunRecord,
): Promise<LocalRunRecord> {
  const { args, entrypointId, conversationId, target } = pending;
  // Which version runs is known by the loaded structure; the record only names what was asked for.
  const toolPermissionPolicies = readPolicies(request, { ...pending, resolvedTarget: undefined });
  return followToEnd(request, pending, (callbacks, signal) =>
    apiClient.runStream(request.workflowId, target, args, callbacks, {
      signal,
      entrypointId,
      conversationId,
      toolPermissionPolicies,
    }),
  );
}

/** The same for a run that the page has found under way: it hears nothing of it, and asks how it stands. */
export function followFoundRun(
  request: RunRequest,
  found: LocalRunRecord,
  show: (run: LocalRunRecord) => void,
): Promise<LocalRunRecord> {
  return followToEnd(request, found, async (_callbacks, signal) => {
    const isWanted = () => !signal.aborted;
    const end = awaitUntoldRun(request.workflowId, found.runId, isWanted, show);
    return (await waitFor(end, signal)) ?? createFailedResponse(signal.reason);
  });
}

async function followToEnd(
  request: RunRequest,
  started: LocalRunRecord,
  send: SendRun,
): Promise<LocalRunRecord> {
  try {
    return (await followServerRun(request, started, send)) ?? started;
  } catch (error) {
    const { errCode, errMessage, data } = readWorkflowRunError(error);
    // There the user can sign in.
    if (errCode === 401) showError(errMessage, errCode, { data });
    return failRun(request, started, errMessage);
  }
}

/** Goes on with a run that waits, as `followServerRun` does. */
export function answerServerRun(
  request: RunRequest,
  waiting: LocalRunRecord,
  answer: { requestId: string; values: Record<string, unknown> },
): Promise<LocalRunRecord | undefined> {
  const toolPermissionPolicies = readPolicies(request, waiting);
  return followServerRun(request, waiting, (callbacks, signal) =>
    apiClient.submitUserInputStream(
      request.workflowId,
      waiting.runId,
      { ...answer, toolPermissionPolicies },
      callbacks,
      { signal },
    ),
  );
}

function readPolicies(
  { workflowId, source = "server" }: RunRequest,
  run: Pick<LocalRunRecord, "conversationId" | "entrypointId"> & { resolvedTarget?: string },
): WorkflowToolPermissionPolicyMap {
  const state = useDesktopStore.getState();
  const { conversationId, entrypointId, resolvedTarget } = run;
  return readWorkflowToolPermissionPolicies(
    { ...state, workflowConversations: readConversations(state, source) },
    { workflowId, conversationId, entrypointId, resolvedTarget },
  );
}

/**
 * Fails with the server's reason when it doesn't run the workflow to an end. Answers nothing when somebody else
 * has signed in since: the run belongs to what is no longer shown.
 */
async function followServerRun(
  request: RunRequest,
  started: LocalRunRecord,
  send: SendRun,
): Promise<LocalRunRecord | undefined> {
  const { workflowId, requestId } = request;
  const isSameOwner = noteDataOwner();
  const controller = createServerRunAbortController(requestId);
  const { signal } = controller;
  const answer = await awaitRunEnd(requestId, awaitAnswer(request, started, send, signal));
  clearServerRunAbortController(requestId, controller);
  if (!isSameOwner()) return undefined;
  // The user has stopped it, and the page has said so at once.
  if (!answer || signal.aborted) {
    return createCancelledLocalRunRecord(started, { message: "user_cancelled" });
  }
  if (answer.errCode !== 0) throw createWorkflowRunError(answer);
  const ended = readServerRun(answer.data, workflowId, findLiveRun(request) ?? started);
  updateRun(request, ended);
  return ended;
}

/** What the server leaves out is known from the run's events. */
function readServerRun(answer: unknown, workflowId: string, live: LocalRunRecord): LocalRunRecord {
  const data = isRecord(answer) ? answer : {};
  const report = isWorkflowExecutionReportWire(data.report)
    ? data.report
    : { ...live.report, endedAt: live.report.endedAt ?? readCurrentTime() };
  const run = normalizeWorkflowRunRecord({ ...live, ...data, report }, workflowId)!;
  const conversationId = readReportConversationId(report) ?? run.conversationId;
  return { ...run, ...readRunEnd(run), conversationId };
}
