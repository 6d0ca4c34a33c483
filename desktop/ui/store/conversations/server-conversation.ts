/**
 * The page alone holds the conversations with server projects, and they go with it. The server keeps the runs
 * that have answered in them: from these a conversation is put together again.
 */
import { completeAnswer } from "@orvanta/shared/live-runs";
import { createId } from "@orvanta/shared/records";
import {
  createConversationSession,
  createConversationTitle,
  createConversationTurnMessages,
  readConversationArgs,
  type ConversationMessage,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import {
  compareRunsByCreatedAtDesc,
  isRunOpen,
  normalizeStoredRuns,
  normalizeWorkflowRunRecord,
  readAnswerEnd,
  readOutputItemsFromReport,
  readReportConversationTitle,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { resumeServerAnswer } from "../runs/index.ts";
import { findConversation, readOpenPlace, updatePlace } from "./place.ts";
import { selectConversation } from "./sessions.ts";
import { awaitStoredConversations } from "./stored-state.ts";

/** A conversation that began longer ago is told from there on. */
const NEWEST_RUNS = { pageSize: 50 };

/** Shows a conversation of the open project. False when it can't be found. */
export async function openConversation(conversationId: string): Promise<boolean> {
  const place = readOpenPlace();
  const isOpen = noteOpenProject();
  if (place.source === "local") {
    await awaitStoredConversations();
    if (!isOpen()) return false;
  } else if (!findConversation(place, conversationId)) {
    const found = await readServerConversation(place.workflowId, conversationId);
    if (!found || !isOpen()) return false;
    const { session, runs } = found;
    updatePlace(place, (state) => ({ ...state, sessions: [session, ...state.sessions] }));
    for (const run of runs.filter(({ status }) => status === "running")) {
      const { requestId = "" } = session.messages.find(({ runId }) => runId === run.runId)!;
      void resumeServerAnswer({ ...place, requestId }, run);
    }
  }
  selectConversation(conversationId, place);
  return findConversation(place, conversationId) !== undefined;
}

/** With the runs that have answered in it, the oldest first. Nothing where one of them can't be read. */
async function readServerConversation(
  projectId: string,
  conversationId: string,
): Promise<{ session: ConversationSession; runs: LocalRunRecord[] } | undefined> {
  const { data } = await apiClient.listRunsPage(projectId, NEWEST_RUNS);
  const listed = normalizeStoredRuns(data?.items, projectId).filter(
    (run) => run.conversationId === conversationId,
  );
  const answers = await Promise.all(listed.map(({ runId }) => apiClient.getRun(projectId, runId)));
  const runs = answers
    .flatMap((answer) => normalizeWorkflowRunRecord(answer.data, projectId) ?? [])
    .sort(compareRunsByCreatedAtDesc)
    .reverse();
  const [first] = runs;
  const last = runs.at(-1);
  if (!first || !last || runs.length < listed.length) return undefined;
  const messages = runs.flatMap(createTurn);
  const words = messages.find(({ role, content }) => role === "user" && content)?.content ?? "";
  const session = {
    ...createConversationSession(first.createdAt),
    conversationId,
    title: readReportConversationTitle(last.report) ?? createConversationTitle(words),
    messages,
    ...(isRunOpen(last) && {
      activeRequestId: messages.at(-1)!.requestId,
      activeRunId: last.runId,
    }),
  };
  return { session, runs };
}

function createTurn(run: LocalRunRecord): ConversationMessage[] {
  const { args, runId, createdAt, report } = run;
  const input = { ...readConversationArgs(args), requestId: createId("req"), now: createdAt };
  const [question, answer] = createConversationTurnMessages(input);
  const end = { ...readAnswerEnd(run), updatedAt: report.endedAt ?? createdAt };
  // Whoever waits for the user has not failed, even if they have said nothing yet.
  if (isRunOpen(run)) end.items = readOutputItemsFromReport(report);
  return [{ ...question!, runId }, completeAnswer(answer!, end)];
}
