/*
 * Plays a server by replacing methods of apiClient and checks what the page makes of its runs: the
 * order of the messages, the run or question that is active, and the messages that wait. serveRuns
 * looks at its list anew at each call, so a test changes the array or a run in it and lets the
 * page find out. Several tests poll before they compare, because the state they expect may come
 * after openConversation has settled. These loops have no limit of their own and go on for as long
 * as that state is missing.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { startTestStore } from "@orvanta/testing/store";
import { apiClient } from "../../server/index.ts";
import {
  cancelConversationRun,
  createConversation,
  openConversation,
  promoteConversationQueuedInput,
  readOpenPlace,
  runConversation,
  useDesktopStore,
} from "../index.ts";
import { enqueueLocalRuntimeEvent } from "../runs/index.ts";
import { findConversation } from "./place.ts";

/** As the server keeps it; `minute` is when it began. */
function createRun(minute: number, message: string, said: string, more = {}) {
  // Minute 3 becomes 10:03:00. Start, end and creation share this time, so the minute alone says
  // where a run belongs among the others.
  const time = `2026-05-01T10:${String(minute).padStart(2, "0")}:00.000Z`;
  const items = said ? [{ id: said, title: "", content: said, contentType: "markdown" }] : [];
  const report = {
    runId: `run-${minute}`,
    workflowName: "p",
    status: "success",
    startedAt: time,
    endedAt: time,
    durationMs: 0,
    nodes: [],
    outputs: [{ order: 1, nodeName: "say", output: { errCode: 0, errMessage: "", items } }],
  };
  // A run without a message gets other arguments, which the conversation then has to show as the
  // user's text: "--way home".
  const args = message ? ["--message", message] : ["--way", "home"];
  const run = { runId: report.runId, conversationId: "c", status: "success", createdAt: time };
  // `more` comes last and so replaces fields of the run such as its status or conversation. The
  // report inside keeps its own status, "success".
  return { ...run, args, report, ...more };
}

/** What a run has more while it waits for an answer. */
const ask = (requestId: string) => ({
  status: "waiting_for_input",
  pendingUserInput: { requestId, nodeName: "ask", title: "", createdAt: "", params: [] },
});

const answer = (data: unknown) => ({ errCode: 0, errMessage: "", data }) as any;

interface ServedRuns {
  runs: ReturnType<typeof createRun>[];
  pageSize?: number;
}

/** The server has these runs, and any that are put among them later. */
function serveRuns(t: TestContext, served: ServedRuns) {
  // The cursor is a position in the list, written as a string. With three runs and a page size of
  // 1, the calls for "0" and "1" answer with "1" and "2" as the next cursor, and the call for "2"
  // has none, which ends the list.
  const listRuns = t.mock.method(apiClient, "listRunsPage", async (_: string, { cursor = "0" }) => {
    const { runs, pageSize = 50 } = served;
    const end = Number(cursor) + pageSize;
    const items = runs.slice(Number(cursor), end);
    return answer({ items, nextCursor: end < runs.length ? String(end) : undefined });
  });
  const getRun = t.mock.method(apiClient, "getRun", async (_: string, id: string) =>
    answer(served.runs.find(({ runId }) => runId === id)),
  );
  return { listRuns, getRun };
}

test("a conversation with a server project is put together again from its runs", async (t) => {
  const waiting = { status: "waiting_for_input" };
  const runs = [
    createRun(3, "", "", waiting),
    createRun(2, "Elsewhere", "", { conversationId: "other" }),
    createRun(1, "First", "One"),
  ];
  serveRuns(t, { runs });
  useDesktopStore.setState({ selectedWorkflow: "p", selectedProjectSource: "server" });

  assert.equal(await openConversation("c"), true);
  const find = (id: string) => findConversation(readOpenPlace(), id)!;
  const readSaid = (id: string) =>
    find(id).messages.map(({ content, items = [] }) => items.at(-1)?.content ?? content);
  // The list has the newest run first, the conversation the oldest. Run 2 belongs to the other
  // conversation and is left out, and run 3 has said nothing yet, so its answer is empty. The
  // title comes from the first message.
  assert.deepEqual(readSaid("c"), ["First", "One", "--way home", ""]);
  assert.deepEqual([find("c").title, find("c").activeRunId], ["First", "run-3"]);
  // What it asks can be answered here.
  assert.equal(useDesktopStore.getState().serverRuntimeRunMemory["p"]?.[0]?.runId, "run-3");

  // Whoever comes in the middle of an answer sees it go on, and end.
  const other = { conversationId: "other" };
  const answering = createRun(4, "Now", "One mo", { ...other, status: "running" });
  // The newest run is put at the end of the list, behind older ones, and its messages must still
  // come last.
  runs.push(answering);
  assert.equal(await openConversation("other"), true);
  assert.deepEqual(readSaid("other"), ["Elsewhere", "", "Now", "One mo"]);
  assert.equal(find("other").activeRunId, "run-4");
  // Changes the served run in place: its status is "success" again and its text is complete. The
  // page isn't told and has to learn it by asking.
  Object.assign(answering, createRun(4, "Now", "One moment", other));
  while (find("other").activeRequestId) await pause(10);
  assert.equal(readSaid("other").at(-1), "One moment");
});

test("what others have said since comes into its place, and what was stopped at once stands there once", async (t) => {
  const createOthers = (...minutes: number[]) =>
    minutes.map((minute) => createRun(minute, "", "", { conversationId: "other" }));
  const runs = [createRun(6, "Third", "3"), ...createOthers(4, 3), createRun(2, "Second", "2")];
  const server = { runs, pageSize: 1 };
  const { listRuns, getRun } = serveRuns(t, server);
  useDesktopStore.setState({ selectedWorkflow: "busy", selectedProjectSource: "server" });
  const find = () => findConversation(readOpenPlace(), "c")!;
  const readMessages = () =>
    find().messages.flatMap(({ role, content }) => (role === "user" ? content : []));
  // Waits for the number of messages only; the comparison afterwards checks their order.
  const comesTo = async (messages: string[]) => {
    while (readMessages().length < messages.length) await pause(1);
    assert.deepEqual(readMessages(), messages);
  };
  assert.equal(await openConversation("c"), true);
  await comesTo(["Second", "Third"]);
  assert.equal(find().title, "Second");

  t.mock.method(apiClient, "cancelRun", async () => answer({ cancelled: true }));
  // The stream never settles, so the message sent next stays open until it is cancelled, and the
  // page gets no result for it.
  t.mock.method(apiClient, "runStream", () => new Promise(() => {}));
  await runConversation({ args: [], messageText: "Stopped" });
  await cancelConversationRun("c");

  const stopped = createRun(8, "Stopped", "", { status: "aborted" });
  runs.unshift(stopped, createRun(7, "Fourth", "4"), createRun(5, "Between", "!"));
  getRun.mock.resetCalls();
  // The first page now holds exactly the three runs put in front: 8, 7 and 5. Run 5 stands before
  // run 6 in the list but belongs between "Second" and "Third".
  server.pageSize = 3;
  await openConversation("c");
  await comesTo(["Second", "Between", "Third", "Fourth", "Stopped"]);
  // Three runs are new in the list, yet only two are fetched one by one.
  assert.equal(getRun.mock.callCount(), 2);

  // Others have used the project since. What was read before isn't read again.
  runs.unshift(...createOthers(12, 11, 10), createRun(9, "Fifth", "5"));
  server.pageSize = 1;
  // With one run to a page, the first opening reads 12, 11, 10, 9 and then 8, which was there the
  // last time. The second needs only the page with run 12.
  for (const pages of [5, 1]) {
    listRuns.mock.resetCalls();
    await openConversation("c");
    await comesTo(["Second", "Between", "Third", "Fourth", "Fifth", "Stopped"]);
    // Gives a further page request the chance to start, so that one too many would be counted.
    await pause(0);
    assert.equal(listRuns.mock.callCount(), pages);
  }
});

test("a long conversation comes to its beginning, also when the server was lost on the way back", async (t) => {
  const runs = Array.from({ length: 13 }, (_, index) => createRun(13 - index, "Go on", "More"));
  const { listRuns } = serveRuns(t, { runs, pageSize: 1 });
  const lost = async () => ({ errCode: -1, errMessage: "Gone." }) as any;
  // Calls are counted from 0, so index 12 is the thirteenth call, the one for the oldest run. The
  // second opening has to fetch what this one failed to bring.
  listRuns.mock.mockImplementationOnce(lost, runs.length - 1);
  useDesktopStore.setState({ selectedWorkflow: "long", selectedProjectSource: "server" });
  await openConversation("c");
  while (listRuns.mock.callCount() < runs.length) await pause(1);
  await openConversation("c");
  const readMessages = () => findConversation(readOpenPlace(), "c")!.messages;
  // Each of the 13 runs gives a question and an answer, 26 messages. Their texts are all alike, so
  // messages must not be merged by what they say.
  while (readMessages().length < 2 * runs.length) await pause(1);
});

test("a question from another machine is asked behind later answers, too, and as it stands by now", async (t) => {
  const asking = createRun(1, "First", "One", ask("size"));
  const runs = [createRun(3, "Third", "3", ask("size")), createRun(2, "Second", "2"), asking];
  serveRuns(t, { runs });
  t.mock.method(apiClient, "cancelRun", async () => answer({ cancelled: true }));
  useDesktopStore.setState({ selectedWorkflow: "asked", selectedProjectSource: "server" });
  assert.equal(await openConversation("c"), true);
  const find = () => findConversation(readOpenPlace(), "c")!;
  // Runs 3 and 1 both wait for an answer, and the newer one is active. Once it is cancelled, the
  // older question takes its place.
  assert.equal(find().activeRunId, "run-3");
  await cancelConversationRun("c");
  assert.equal(find().activeRunId, "run-1");

  // The same run has moved on elsewhere: it has a new text and asks something else. Its messages
  // must change where they stand, before "Second", and not be added again.
  Object.assign(asking, createRun(1, "First", "Size 7", ask("colour")));
  await openConversation("c");
  const readQuestion = () =>
    useDesktopStore.getState().serverRuntimeRunMemory["asked"]![0]!.pendingUserInput?.requestId;
  while (readQuestion() !== "colour") await pause(1);
  assert.deepEqual(
    find().messages.map(({ content, items = [] }) => items[0]?.content ?? content),
    ["First", "Size 7", "Second", "2", "Third", "3"],
  );
});

test("a question that was answered elsewhere keeps its answer when a waiting message is sent at once", async (t) => {
  const asking = createRun(1, "First", "Which size?", ask("size"));
  t.mock.method(apiClient, "listRunsPage", async () => answer({ items: [asking] }));
  // The comma expression reads the run after the pause, so the answer shows the run as it is by
  // then and not as it was when asked for.
  t.mock.method(apiClient, "getRun", async () => (await pause(10), answer(asking)));
  // The server declines to cancel, as it does here for a run that has already got its answer.
  t.mock.method(apiClient, "cancelRun", async () => answer({ cancelled: false }));
  t.mock.method(apiClient, "runStream", () => new Promise(() => {}));
  useDesktopStore.setState({ selectedWorkflow: "sizes", selectedProjectSource: "server" });
  await openConversation("c");
  const place = readOpenPlace();
  const structure = { structure: { conversation: { inputQueue: { enabled: true } } } } as never;
  // Run 1 is still active and the structure passed in enables the queue, so this message waits
  // instead of starting a turn.
  await runConversation({ args: [], messageText: "Second" }, place, "c", structure);
  const read = () => findConversation(place, "c")!;
  const [waiting] = read().queuedInputs!;

  // Object.assign removes no keys, so the question has to be overwritten with undefined or the run
  // would still seem to ask it.
  Object.assign(asking, createRun(1, "First", "Size 7"), { pendingUserInput: undefined });
  await promoteConversationQueuedInput("c", waiting!.id);
  const readSaid = () =>
    read().messages.map(({ content, items = [], status }) => [
      items.at(-1)?.content ?? content,
      status,
    ]);
  while (!readSaid().flat().includes("Size 7")) await pause(1);
  // The first answer must read "Size 7" with success, not as cancelled, while the promoted message
  // has begun a turn of its own.
  assert.deepEqual(readSaid(), [
    ["First", "success"],
    ["Size 7", "success"],
    ["Second", "success"],
    ["", "running"],
  ]);
});

test("what waits for an answer still waits when the server is lost in its middle", async (t) => {
  const store = await startTestStore(t);
  const lost = Promise.withResolvers<{ errCode: number; errMessage: string }>();
  const runStream = t.mock.method(apiClient, "runStream", () => lost.promise);
  const unknown = async () => ({ errCode: 404, errMessage: "Unknown." });
  // Once the stream is gone, asking for the run doesn't help either: both ways of looking it up
  // answer with an error.
  for (const name of ["listRuns", "getRun"] as const) t.mock.method(apiClient, name, unknown);
  const conversation = { inputQueue: { enabled: true } };
  const structure = { structure: { conversation } } as never;
  useDesktopStore.setState({ selectedWorkflow: "q", selectedProjectSource: "server", structure });
  createConversation();
  const read = () => useDesktopStore.getState().serverConversations.q!.sessions[0]!;
  // The first message opens a request, so the second one waits. The await ends when a message is
  // taken, not when it is answered, so the loop gets past the open stream.
  for (const messageText of ["First", "Second"]) await runConversation({ args: [], messageText });

  const { conversationId, activeRequestId: requestId } = read();
  const event = { type: "workflow_started", runId: "r", workflowName: "q" } as never;
  // The event is put in by hand under the request id of the first message, which is how the page
  // learns the run's id before the connection breaks.
  enqueueLocalRuntimeEvent({ projectId: "q", requestId, conversationId, source: "server", event });
  await store.until(() => read().activeRunId === "r");
  lost.resolve({ errCode: -1, errMessage: "Gone." });
  await store.until(() => !read().activeRequestId);
  // The second message is still in the queue, and queuedInputReady is false, so it isn't sent by
  // itself. The single call of runStream below confirms that no further turn was started.
  assert.deepEqual([read().queuedInputs!.length, read().queuedInputReady], [1, false]);
  assert.equal(runStream.mock.callCount(), 1);
});
