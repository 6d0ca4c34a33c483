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
  markOpenAnswer,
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
import { checkQuestion, resumeServerAnswer } from "../runs/index.ts";
import { findConversation, readOpenPlace, updatePlace, type ConversationPlace } from "./place.ts";
import { selectConversation } from "./sessions.ts";
import { awaitStoredConversations } from "./stored-state.ts";

/** As recent tasks list them. */
const DESKTOP_RUNS = { pageSize: 50, source: "desktop" };

/** Others use the project, too. So many pages without a word of the conversation are passed on the way back. */
const PAGES_OF_OTHERS = 10;

/**
 * The newest run that the project had when a conversation was last read. None for one that was found on the server, and
 * whose beginning is still to be read.
 */
const lastReadRuns = new Map<string, string | undefined>();

/** Shows a conversation, of the open project unless told otherwise. False when it can't be found. */
export async function openConversation(
  conversationId: string,
  place: ConversationPlace = readOpenPlace(),
): Promise<boolean> {
  const isOpen = noteOpenProject();
  if (place.source === "local") {
    await awaitStoredConversations();
  } else {
    const known = findConversation(place, conversationId);
    if (!known) lastReadRuns.set(conversationId, undefined);
    else if (known.activeRunId) checkQuestion(place, known.activeRunId);
    // Nobody else knows of a conversation that is still blank.
    if (known?.messages.length !== 0) {
      const reading = readOn(place, conversationId, {
        knownRunId: known && findKnownRunId(known),
        pagesOfOthers: PAGES_OF_OTHERS,
      });
      if (!known) await reading;
    }
  }
  if (!isOpen()) return false;
  selectConversation(conversationId, place);
  return findConversation(place, conversationId) !== undefined;
}

/** All that was said before this run is there. A conversation that has begun here begins with its first one. */
function findKnownRunId({ conversationId, messages }: ConversationSession): string | undefined {
  return lastReadRuns.has(conversationId)
    ? lastReadRuns.get(conversationId)
    : messages.find(({ runId }) => runId)?.runId;
}

/** How far a reading has come on its way back. */
interface Reading {
  /** Where it may end. */
  knownRunId?: string;
  /** Where it has begun. */
  newestRunId?: string;
  pagesOfOthers: number;
  cursor?: string;
}

/**
 * Puts in what was said in a conversation without this page, the newest first. Settles as soon as there is something
 * to show.
 */
async function readOn(
  place: ConversationPlace,
  conversationId: string,
  { knownRunId, newestRunId, pagesOfOthers, cursor }: Reading,
): Promise<void> {
  const { workflowId: projectId } = place;
  const isSameOwner = noteDataOwner();
  const find = () => findConversation(place, conversationId);
  const isKnown = find() !== undefined;
  const isNew = (run: LocalRunRecord) => !isInConversation(run, find());
  const { data } = await apiClient.listRunsPage(projectId, { ...DESKTOP_RUNS, cursor });
  if (!data || !isSameOwner()) return;
  const page = normalizeStoredRuns(data.items, projectId);
  const listed = page.filter((run) => run.conversationId === conversationId && isNew(run));
  const answers = await Promise.all(listed.map(({ runId }) => apiClient.getRun(projectId, runId)));
  const runs = answers.flatMap(
    (answer) => normalizeWorkflowRunRecord(answer.data, projectId) ?? [],
  );
  const isDeleted = isKnown && !find();
  // What can't be read now is read when the conversation is opened again.
  if (runs.length < listed.length || isDeleted || !isSameOwner()) return;
  const news = runs.filter(isNew);
  if (news.length > 0) addRuns(place, conversationId, news);
  if (!page.some((run) => run.conversationId === conversationId)) pagesOfOthers -= 1;
  newestRunId ??= page[0]?.runId;
  const isReadUp = page.some(({ runId }) => runId === knownRunId);
  if (isReadUp || !data.nextCursor || pagesOfOthers < 0) {
    lastReadRuns.set(conversationId, newestRunId);
    return;
  }
  const rest = readOn(place, conversationId, {
    knownRunId,
    newestRunId,
    pagesOfOthers,
    cursor: data.nextCursor,
  });
  if (!find()) await rest;
}

/** A message that was stopped at once, or only just sent, doesn't name its run, and would stand there twice. */
function isInConversation({ runId, status }: LocalRunRecord, session?: ConversationSession) {
  const mayBeUnnamed = status === "aborted" || status === "running";
  return session?.messages.some((other) => other.runId === runId || (mayBeUnnamed && !other.runId));
}

function addRuns(place: ConversationPlace, conversationId: string, runs: LocalRunRecord[]): void {
  const session = findConversation(place, conversationId);
  const next = addTurns(session ?? { ...createConversationSession(), conversationId }, runs);
  updatePlace(place, (state) => ({
    ...state,
    sessions: [next, ...state.sessions.filter((other) => other !== session)],
  }));
  for (const run of runs.filter(isRunOpen)) {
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
    ...(!session.activeRequestId && markOpenAnswer(messages)),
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
  if (isRunOpen(run)) {
    // Whoever waits for the user has not failed, even if they have said nothing yet.
    end.status = "running";
    end.items = readOutputItemsFromReport(report);
  }
  return [{ ...question!, runId }, completeAnswer(answer!, end)];
}
