/**
 * The page alone holds the conversations with server projects, and they go with it. The server keeps the runs
 * that have answered in them: from these a conversation is put together again.
 */
import { completeAnswer } from "@orvanta/shared/live-runs";
import { compareNewestFirst, createId } from "@orvanta/shared/records";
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
import { noteDataOwner } from "../record/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { resumeServerAnswer } from "../runs/index.ts";
import { findConversation, readOpenPlace, updatePlace, type ConversationPlace } from "./place.ts";
import { selectConversation } from "./sessions.ts";
import { awaitStoredConversations } from "./stored-state.ts";

/** As recent tasks list them. */
const DESKTOP_RUNS = { pageSize: 50, source: "desktop" };

/** So many pages without a word of a conversation are passed on the way to its beginning: others use the project, too. */
const PAGES_OF_OTHERS = 10;

/** Those that were read back to their beginning: what is new in them stands on the first pages. */
const wholeConversations = new Set<string>();

/** Shows a conversation of the open project. False when it can't be found. */
export async function openConversation(conversationId: string): Promise<boolean> {
  const place = readOpenPlace();
  const isOpen = noteOpenProject();
  if (place.source === "local") {
    await awaitStoredConversations();
  } else {
    const isKnown = findConversation(place, conversationId) !== undefined;
    const isWhole = isKnown && wholeConversations.has(conversationId);
    const reading = readOn(place, conversationId, isWhole ? 0 : PAGES_OF_OTHERS);
    if (!isKnown) await reading;
  }
  if (!isOpen()) return false;
  selectConversation(conversationId, place);
  return findConversation(place, conversationId) !== undefined;
}

/**
 * Puts in what was said in a conversation without this page, the newest first. Settles as soon as there is something
 * to show.
 */
async function readOn(
  place: ConversationPlace,
  conversationId: string,
  pagesOfOthers: number,
  cursor?: string,
): Promise<void> {
  const { workflowId: projectId } = place;
  const isSameOwner = noteDataOwner();
  const known = findConversation(place, conversationId);
  const { data } = await apiClient.listRunsPage(projectId, { ...DESKTOP_RUNS, cursor });
  const listed = normalizeStoredRuns(data?.items, projectId).filter(
    (run) => run.conversationId === conversationId && !isInConversation(run, known),
  );
  const answers = await Promise.all(listed.map(({ runId }) => apiClient.getRun(projectId, runId)));
  const runs = answers.flatMap(
    (answer) => normalizeWorkflowRunRecord(answer.data, projectId) ?? [],
  );
  // What can't be read now is read when the conversation is opened again.
  if (!data || runs.length < listed.length) return;
  const session = findConversation(place, conversationId);
  const isDeleted = known && !session;
  // The run of an answer that has told nothing yet may be among them.
  const isNameless = session?.activeRequestId && !session.activeRunId;
  if (isDeleted || isNameless || !isSameOwner()) return;
  const news = runs.filter((run) => !isInConversation(run, session));
  if (news.length > 0) {
    addRuns(place, session ?? { ...createConversationSession(), conversationId }, news);
  } else {
    pagesOfOthers -= 1;
  }
  if (!data.nextCursor || pagesOfOthers < 0) {
    wholeConversations.add(conversationId);
    return;
  }
  const rest = readOn(place, conversationId, pagesOfOthers, data.nextCursor);
  if (!findConversation(place, conversationId)) await rest;
}

function isInConversation({ runId }: LocalRunRecord, session?: ConversationSession) {
  return session?.messages.some((message) => message.runId === runId);
}

function addRuns(
  place: ConversationPlace,
  session: ConversationSession,
  runs: LocalRunRecord[],
): void {
  const next = addTurns(session, runs);
  updatePlace(place, (state) => ({
    ...state,
    sessions: [next, ...state.sessions.filter((other) => other !== session)],
  }));
  for (const run of runs.filter(({ status }) => status === "running")) {
    const { requestId = "" } = next.messages.find(({ runId }) => runId === run.runId)!;
    void resumeServerAnswer({ ...place, requestId }, run);
  }
}

function addTurns(session: ConversationSession, runs: LocalRunRecord[]): ConversationSession {
  const turns = runs.sort(compareRunsByCreatedAtDesc).reverse().flatMap(createTurn);
  const messages = [...session.messages, ...turns].sort((left, right) =>
    compareNewestFirst(right.createdAt, left.createdAt),
  );
  const first = messages[0]!;
  const last = messages.at(-1)!;
  const newest = runs.find(({ runId }) => runId === last.runId);
  const told = newest && readReportConversationTitle(newest.report);
  const title =
    session.title === readFirstWords(session) ? readFirstWords({ messages }) : session.title;
  return {
    ...session,
    title: session.titleLocked ? session.title : (told ?? title),
    createdAt: first.createdAt < session.createdAt ? first.createdAt : session.createdAt,
    updatedAt: last.updatedAt,
    messages,
    ...(newest &&
      isRunOpen(newest) &&
      !session.activeRequestId && { activeRequestId: last.requestId, activeRunId: last.runId }),
  };
}

/** They name a conversation that has no other title. */
function readFirstWords({ messages }: Pick<ConversationSession, "messages">): string {
  const words = messages.find(({ role, content }) => role === "user" && content)?.content ?? "";
  return createConversationTitle(words);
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
