/** Answers the question that a run waits with, or gives the run up. */
import { createCancelledWaitingRunRecord } from "@orvanta/shared/cancelled-runs";
import {
  getCurrentLocale,
  i18n,
  translateDesktop,
  translateOrvantaError,
} from "@orvanta/shared/i18n";
import { createId } from "@orvanta/shared/records";
import type { LocalRunAnswer } from "../../../host/runs/types.ts";
import {
  createInMemoryLocalRunRecord,
  hydrateLocalRunRecordIfNeeded,
  normalizeWorkflowRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess, readWorkflowRunError } from "../../server/index.ts";
import { noteDataOwner } from "../record/index.ts";
import { readOpenProjectKey } from "../record/open-project.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { finishConversationTurn } from "../turns/index.ts";
import { followLocalRun } from "./local-runs.ts";
import { readRunAgain } from "./answered-elsewhere.ts";
import {
  findKnownRun,
  findTurn,
  readProjectPlace,
  type ProjectPlace,
  type RunActionOptions,
  type RunRequest,
} from "./request.ts";
import { answeredRuns, waitForRunEnd } from "./run-ends.ts";
import { answerServerRun } from "./server-runs.ts";
import { failRun, findLiveRun, updateRun } from "./update-run.ts";

/** `errCode` 0 means that the answer was taken, however the run has ended since. */
interface UserInputAnswer {
  /**
   * Besides 0 it is -1 without a selected project, 400 when the run doesn't wait or already has an
   * answer, 499 after a change of accounts, and otherwise the code of the failed request.
   */
  errCode: number;
  errMessage: string;
}

/**
 * Only the id is needed, so callers can hand over a run's whole `pendingUserInput`.
 */
interface Question {
  requestId: string;
}

/** A refused answer leaves the question open. */
export async function submitUserInput(
  runId: string,
  question: Question,
  values: Record<string, unknown>,
  options?: RunActionOptions,
): Promise<UserInputAnswer> {
  const place = readProjectPlace(options);
  if (!place.workflowId) return refuse(-1, "workflowNotSelected");
  const waiting = await findWaitingRun(runId, place);
  // Nothing is awaited between this check and the marking below, so of two answers at the same
  // time only one gets through.
  if (!waiting || answeredRuns.has(waiting)) return refuse(400, "runNotWaitingForInput");
  const request = { ...place, requestId: findTurn(waiting, place) ?? createId("run") };
  // With the question stays what the user has written.
  const { requestId: clientRequestId } = request;
  const answered = { ...createInMemoryLocalRunRecord(waiting), clientRequestId };
  // Both the old record and its replacement are marked, as a second call may come upon either of
  // them.
  answeredRuns.add(waiting).add(answered);
  updateRun(request, answered);
  const endAction = startRunAction(place);
  try {
    const answer = { requestId: question.requestId, values };
    const ended = await (place.source === "server"
      ? answerServerRun(request, waiting, answer)
      : answerLocalRun(request, waiting, answer));
    // Only a server run can end without a record, namely when another account has signed in since.
    // Nothing more is written then.
    if (!ended) return refuse(499, "accountSwitchedInputRestoreCancelled");
    finishConversationTurn(request, waiting.conversationId, ended);
    return { errCode: 0, errMessage: "" };
  } catch (error) {
    const { errCode } = readWorkflowRunError(error);
    const errMessage = translateOrvantaError(error);
    // Whoever has stopped the run meanwhile doesn't want the question back.
    const { status } = findLiveRun(request) ?? {};
    // The question is still open, so the original record goes back in. The copy has to go, because
    // it stays marked in `answeredRuns` and would have each further answer refused. A server may
    // have refused because the question was answered elsewhere, so the run is read again, without
    // holding up the refusal.
    if (status === "waiting_for_input") {
      updateRun(request, waiting);
      if (place.source === "server") void readRunAgain(place, waiting);
    }
    // A run that waits again, has ended or can't be found gives its error to the caller. Only one
    // that is still "running" goes on to be failed below.
    if (status !== "running") return { errCode, errMessage };
    // It has gone on, and nobody will tell how it ends.
    finishConversationTurn(request, waiting.conversationId, failRun(request, waiting, errMessage));
    return { errCode: 0, errMessage: "" };
  } finally {
    // This happens on each way out of the `try`, so a refused question can be answered again and
    // the project doesn't stay busy.
    answeredRuns.delete(waiting);
    endAction();
  }
}

function refuse(
  errCode: number,
  reason: "workflowNotSelected" | "runNotWaitingForInput" | "accountSwitchedInputRestoreCancelled",
): UserInputAnswer {
  return { errCode, errMessage: translateDesktop(reason) };
}

/** While an answered run goes on, the open project is busy. The function that is given back ends that. */
function startRunAction({ workflowId, source }: ProjectPlace): () => void {
  // The key joins side and project, as in "server:w". For a project that isn't open nothing
  // begins, and the empty function lets the caller end it without asking.
  const key = `${source}:${workflowId}`;
  return key === readOpenProjectKey() ? beginProjectAction({ key, action: "run" }) : () => {};
}

function answerLocalRun(
  request: RunRequest,
  waiting: LocalRunRecord,
  { requestId, values }: Question & { values: Record<string, unknown> },
): Promise<LocalRunRecord> {
  // Two ids meet here: `requestId` names the question, and `executionRequestId` the request under
  // which the run goes on.
  const { workflowId, requestId: executionRequestId } = request;
  const host = window.orvantaDesktop;
  async function goOn(): Promise<LocalRunAnswer> {
    const answer = await host.submitLocalWorkflowUserInput(workflowId, waiting.runId, {
      requestId,
      executionRequestId,
      values,
      runtimeLocale: getCurrentLocale(),
    });
    if (answer.runRecord) return answer;
    // Stopped before its process had begun, it would wait on.
    const question = { requestId };
    // What the cancelling returns is spread last, so its record fills the place of the one that
    // the first answer lacked.
    return {
      ...answer,
      ...(await host.cancelLocalWorkflowUserInput(workflowId, waiting.runId, question)),
    };
  }
  // `goOn()` is called here, so the host already has the answer when `followLocalRun` begins to
  // follow.
  return followLocalRun(request, waiting, goOn());
}

/**
 * Ends a run that waits, whatever it asks unless a question is named. Fails with the reason when the host or
 * the server refuses; the run then waits on.
 */
export async function cancelPendingUserInputRun(
  runId: string,
  question?: Question,
  options?: RunActionOptions,
): Promise<void> {
  const place = readProjectPlace(options);
  const waiting = await findWaitingRun(runId, place);
  // A question named by the caller goes before the one that the run waits with. Without a waiting
  // run or an id there is nothing to end, and the call returns quietly.
  const requestId = question?.requestId ?? waiting?.pendingUserInput?.requestId;
  if (!waiting || !requestId) return;
  const cancelled = await (place.source === "server"
    ? cancelServerRun(place, waiting)
    : cancelLocalRun(place.workflowId, waiting, requestId));
  // No record means that the account has changed or that the host gave none that could be read.
  // The page then stays as it is.
  if (!cancelled) return;
  // Without a turn of its own the run is filed under the id of its question, whereas
  // `submitUserInput` makes a new id in that case.
  const request = { ...place, requestId: findTurn(waiting, place) ?? requestId };
  updateRun(request, cancelled);
  finishConversationTurn(request, waiting.conversationId, cancelled, { isGivenUp: true });
}

async function cancelLocalRun(
  workflowId: string,
  { runId }: LocalRunRecord,
  requestId: string,
): Promise<LocalRunRecord | null> {
  const question = { requestId };
  const { runRecord } = await window.orvantaDesktop.cancelLocalWorkflowUserInput(
    workflowId,
    runId,
    question,
  );
  return normalizeWorkflowRunRecord(runRecord, workflowId, { allowLocalReportStored: true });
}

async function cancelServerRun(
  place: ProjectPlace,
  waiting: LocalRunRecord,
): Promise<LocalRunRecord | undefined> {
  // The owner is noted before the request, since afterwards it could already be another one.
  const isSameOwner = noteDataOwner();
  const answer = await apiClient.cancelRun(place.workflowId, waiting.runId);
  if (!isSameOwner()) return undefined;
  // A successful code alone isn't enough, as the server must also say `cancelled`. Otherwise the
  // run may have changed elsewhere, so it is read again in the background while the caller gets
  // the server's reason or, failing that, a general one.
  if (!isApiSuccess(answer) || !answer.data?.cancelled) {
    void readRunAgain(place, waiting);
    throw new Error(answer.errMessage || answer.data?.message || i18n.t("cancelRunFailed"));
  }
  // The server's answer isn't used as a record, so the ended run is made from the waiting one.
  return createCancelledWaitingRunRecord(waiting, "user_cancelled");
}

async function findWaitingRun(runId: string, place: ProjectPlace): Promise<LocalRunRecord | null> {
  // The run is looked up twice. The first record only serves to wait for a request that is still
  // under way, and that request may put another record in its place, so the status is read from
  // the second.
  const asking = findKnownRun(place, runId);
  if (asking) await waitForRunEnd(asking);
  const run = findKnownRun(place, runId);
  if (run?.status !== "waiting_for_input") return null;
  if (place.source === "server") return run;
  // A local run may be known without all its data, which the host then supplies. A server run is
  // used as it stands.
  return hydrateLocalRunRecordIfNeeded(place.workflowId, run, window.orvantaDesktop);
}
