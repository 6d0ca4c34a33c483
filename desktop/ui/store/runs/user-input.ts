/** Answers the question that a run waits with, or gives the run up. */
import { getCurrentLocale, translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { findActiveConversationRequestId } from "../../model/conversations/index.ts";
import { createId } from "@orvanta/shared/records";
import {
  findRuntimeEventRunRecord,
  hydrateLocalRunRecordIfNeeded,
  normalizeWorkflowRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { finishConversationTurn } from "../conversations/conversation-turns.ts";
import { followRun, updateRun, waitForRunEnd } from "./run.ts";
import { useDesktopStore } from "../record/index.ts";

/** `errCode` 0 means that the answer was taken, however the run has ended since. */
interface UserInputAnswer {
  errCode: number;
  errMessage: string;
}

/** A refused answer leaves the question open. */
export async function submitUserInput(
  runId: string,
  question: { requestId: string },
  values: Record<string, unknown>,
): Promise<UserInputAnswer> {
  const { workflowId, waiting } = await findWaitingRun(runId);
  if (!waiting) {
    return { errCode: 400, errMessage: translateDesktop("runNotWaitingForInput") };
  }
  const request = { workflowId, requestId: findTurn(workflowId, waiting) ?? createId("run") };
  // The question stays until the run tells that it goes on, and with it what the user has written.
  updateRun(request, { ...waiting, clientRequestId: request.requestId });
  try {
    const answer = window.orvantaDesktop.submitLocalWorkflowUserInput(workflowId, runId, {
      requestId: question.requestId,
      executionRequestId: request.requestId,
      values,
      runtimeLocale: getCurrentLocale(),
    });
    const run = await followRun(request, waiting, answer);
    finishConversationTurn(request, waiting.conversationId, run);
    return { errCode: 0, errMessage: "" };
  } catch (error) {
    updateRun(request, waiting);
    return { errCode: -1, errMessage: translateOrvantaError(error) };
  }
}

/** Ends a run that waits. Fails with the host's reason when it does not wait for this question. */
export async function cancelPendingUserInputRun(
  runId: string,
  question: { requestId: string },
): Promise<void> {
  const { workflowId, waiting } = await findWaitingRun(runId);
  if (!waiting) return;
  const { requestId } = question;
  const { runRecord } = await window.orvantaDesktop.cancelLocalWorkflowUserInput(
    workflowId,
    runId,
    { requestId },
  );
  const cancelled = normalizeWorkflowRunRecord(runRecord, workflowId, {
    allowLocalReportStored: true,
  });
  if (!cancelled) return;
  const request = { workflowId, requestId: findTurn(workflowId, waiting) ?? requestId };
  updateRun(request, cancelled);
  finishConversationTurn(request, waiting.conversationId, cancelled);
}

/** In a conversation, the request that the run answers: what it says next belongs to the same message. */
function findTurn(
  workflowId: string,
  { conversationId, runId }: LocalRunRecord,
): string | undefined {
  const { workflowConversations } = useDesktopStore.getState();
  return conversationId
    ? findActiveConversationRequestId(workflowConversations, workflowId, conversationId, runId)
    : undefined;
}

async function findWaitingRun(runId: string) {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  const find = () => findRuntimeEventRunRecord(useDesktopStore.getState(), workflowId, { runId });
  const asking = find();
  if (asking) await waitForRunEnd(asking);
  const run = find();
  if (run?.status !== "waiting_for_input") return { workflowId };
  const waiting = await hydrateLocalRunRecordIfNeeded(workflowId, run, window.orvantaDesktop);
  return { workflowId, waiting };
}
