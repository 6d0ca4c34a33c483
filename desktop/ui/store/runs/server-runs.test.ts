/*
 * Drives the desktop store through runs of server projects and checks what the user would see: the
 * shown run, the history and the live records in `serverRuntimeRunMemory`. Some tests publish a
 * real project to a test server and answer its question, either through the store or past it
 * through `apiClient`. The others replace methods of `apiClient` and decide themselves when a
 * request answers, breaks or stays silent. The store is one shared object, so its state is read
 * anew after each step, and a promise that is kept without `await` stands for a run that is still
 * going on.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { startSignedInStore, type TestStore } from "@orvanta/testing/store";
import { createLiveLocalRunRecord, type RuntimeEvent } from "../../model/runs/index.ts";
import { apiClient, type ApiResponse, type RunStreamCallbacks } from "../../server/index.ts";
import {
  cancelPendingUserInputRun,
  cancelWorkflowRun,
  createConversation,
  createServerApplication,
  loadRunHistory,
  loadWorkflows,
  run,
  runConversation,
  selectRun,
  selectWorkflow,
  setConnection,
  showRun,
  startDesktopStore,
  startNewWorkflowRun,
  submitUserInput,
  useDesktopStore,
} from "../index.ts";
import { waitForRunEnd } from "./run-ends.ts";

initI18n({ preference: "en" });

const state = () => useDesktopStore.getState();

/** Opens a published project on its server: it says something, asks for a way, and goes it. */
async function openServerProject(t: TestContext): Promise<TestStore> {
  // The project runs until it asks for `way`. "home" lets it end after one more saying, while "on"
  // keeps it in a loop that only an abort ends, so a test that answers "on" has to stop the run
  // itself.
  const store = await startSignedInStore(t);
  const { id } = await openNewProject(
    store.application,
    `const say = workflow.createOutputNode({ name: "sayings" });
    const ask = workflow.createUserInputNode({
      name: "crossroads",
      createRequestId: () => "crossroads",
      resolveRequest: () => ({ title: "Where to?", params: [{ name: "way", flag: "--way" }] }),
    });
    await workflow.runNode(say, "A crossroads.", context);
    const { way } = (await workflow.runNode(ask, args, context)).values;
    await workflow.runNode(say, "You went " + way + ".", context);
    for (; way === "on"; context.abortSignal.throwIfAborted())
      await new Promise((resolve) => setTimeout(resolve, 10));`,
  );
  await loadWorkflows();
  await createServerApplication(id);
  const { selectedWorkflow, localProjects } = state();
  const { folderPath } = localProjects[0]!;
  const upload = ["upload", selectedWorkflow, "--path", folderPath, "--release-log", "First"];
  const { exitCode, stdout, stderr } = await store.application.call("runOrvantaCli", upload);
  assert.equal(exitCode, 0, stdout + stderr);
  await loadWorkflows();
  assert.equal(await selectWorkflow(selectedWorkflow, "server"), true);
  // `selectWorkflow` may settle before everything is loaded, so the tests begin only when the
  // structure is there and the history has stopped loading.
  await store.until(({ historyLoading, structure }) => structure && !historyLoading);
  return store;
}

/**
 * Gives the status first and then everything said, in order, such as `["success", "A crossroads.",
 * "You went home."]`. It needs a selected run and throws without one.
 */
const readShown = () => {
  const { status, report } = state().selectedRun!;
  const said = report.outputs.flatMap(({ output }) => output.items.map(({ content }) => content));
  return [status, ...said];
};
/**
 * The newest run comes first: `["running", "success"]` means that the earlier run has succeeded
 * and the later one still goes on.
 */
const readHistory = () => state().runHistory.map(({ status }) => status);
const findQuestion = () => state().selectedRun!.pendingUserInput!;

/** Settles when the newest run has ended where it runs. One that nobody has stopped there would go on for ever. */
async function untilServerHasStopped(): Promise<void> {
  // This asks the server and not the store, because the store shows a stopped run as aborted
  // before the server needs to have heard of it.
  const readStatus = async () =>
    (await apiClient.listRuns(state().selectedWorkflow)).data![0]!.status;
  // It asks again every 10 ms while the newest run is "running", for at most 30 seconds. Any other
  // status ends the loop, and the assertion after it accepts "aborted" alone.
  for (const end = Date.now() + 30_000; (await readStatus()) === "running"; await pause(10)) {
    assert.ok(Date.now() < end, "The run still goes on.");
  }
  assert.equal(await readStatus(), "aborted");
}

test("a run of a server project is watched, answered and stopped like a local one", async (t) => {
  const store = await openServerProject(t);
  await run([]);
  assert.deepEqual(readShown(), ["waiting_for_input", "A crossroads."]);
  const { runId } = state().selectedRun!;

  // An answer to a question that the run doesn't ask is refused with 409. The question must then
  // stand as before, and the store must not stay busy.
  const refused = await submitUserInput(runId, { requestId: "another" }, {});
  assert.equal(refused.errCode, 409, refused.errMessage);
  assert.deepEqual([findQuestion().title, state().loading], ["Where to?", false]);
  // A successful code without `data.cancelled` doesn't count as cancelled, so the call must fail
  // and leave the run waiting. The mock serves one call, and the cancelling further down reaches
  // the server again.
  t.mock.method(apiClient, "cancelRun", async () => ({ errCode: 0, errMessage: "" }), { times: 1 });
  await assert.rejects(cancelPendingUserInputRun(runId, findQuestion()), /Failed to cancel/);

  // The answer isn't awaited yet, because the project action exists only while the answered run
  // goes on. It is gone again once `submitUserInput` has settled.
  const answered = submitUserInput(runId, findQuestion(), { way: "home" });
  await store.until(({ projectAction }) => projectAction?.action === "run");
  assert.deepEqual(await answered, { errCode: 0, errMessage: "" });
  assert.deepEqual(readShown(), ["success", "A crossroads.", "You went home."]);
  assert.deepEqual([readHistory(), state().projectAction], [["success"], null]);

  await run([]);
  // This promise stays open until the run is stopped further down, as the workflow loops after
  // "on".
  const goesOn = submitUserInput(state().selectedRun!.runId, findQuestion(), { way: "on" });
  await store.until(() => readShown().includes("You went on."));
  // It goes on while the user looks at the project's other side, and is there when they come back.
  const { selectedWorkflow } = state();
  for (const side of ["local", "server"] as const) await selectWorkflow(selectedWorkflow, side);
  assert.equal(state().selectedRun?.status, "running");
  // Left, it does not come into sight by itself.
  startNewWorkflowRun();
  await store.until(({ historyLoading }) => !historyLoading);
  assert.deepEqual(readHistory(), ["running", "success"]);
  // No run is selected any more, so the id comes from the history, where the newest run is first.
  await cancelWorkflowRun(state().runHistory[0]!.runId);
  await goesOn;
  assert.deepEqual(readHistory(), ["aborted", "success"]);
  // Stopping a run that isn't shown must not bring it into sight, and no project may keep a live
  // record of it.
  const { selectedRun, output, serverRuntimeRunMemory } = state();
  assert.deepEqual([selectedRun, output.type], [null, "empty"]);
  assert.deepEqual(Object.values(serverRuntimeRunMemory).flat(), []);
  // The store says "aborted" at once, which doesn't prove that the server has ended the run too.
  await untilServerHasStopped();
});

test("a question that was answered elsewhere is asked no more", async (t) => {
  const store = await openServerProject(t);
  startDesktopStore();
  const { selectedWorkflow: id } = state();
  // This goes past the store, straight to the server, as another client would. The store therefore
  // doesn't mark the question as answered and still offers it.
  const answerElsewhere = (way: string, callbacks?: RunStreamCallbacks) => {
    const answer = { requestId: "crossroads", values: { way } };
    return apiClient.submitUserInputStream(id, state().selectedRun!.runId, answer, callbacks);
  };
  await run([]);
  await answerElsewhere("home");
  const { runId } = state().selectedRun!;
  // The store still believes that the run waits, so it sends this answer and gets 409. It then
  // puts the question back and reads the run again without waiting for that, which is why the next
  // line has to wait for the outcome.
  assert.equal((await submitUserInput(runId, findQuestion(), { way: "on" })).errCode, 409);
  await store.until(() => readShown().includes("You went home."));
  // A server run that has ended is dropped from the live records, since the server keeps it.
  assert.deepEqual(state().serverRuntimeRunMemory[id], []);

  createConversation();
  await runConversation({ args: [], messageText: "Where?" });
  const readAsking = () =>
    state().serverRuntimeRunMemory[id]!.find(({ status }) => status === "waiting_for_input");
  await store.until(readAsking);
  // A record can say that it waits before the request that brought it there has settled.
  // `submitUserInput` waits for the same thing before it looks at a run.
  await waitForRunEnd(readAsking()!);
  showRun(readAsking()!);
  // The first event proves that the server has taken the answer. Loading the history before that
  // could still find the run waiting.
  const begun = Promise.withResolvers<unknown>();
  const goesOn = answerElsewhere("on", { onRuntimeEvent: begun.resolve });
  await begun.promise;
  await loadRunHistory();
  await store.until(() => readShown().includes("You went on."));
  await apiClient.cancelRun(id, state().selectedRun!.runId);
  await goesOn;
  // The conversation's turn has to end as well: a session that keeps its `activeRequestId` would
  // look busy after its run is over.
  await store.until(() => !state().serverConversations[id]!.sessions[0]!.activeRequestId);
  assert.equal(readHistory()[0], "aborted");
});

test("a run that was started elsewhere is followed as long as it is shown", async (t) => {
  const store = await openServerProject(t);
  const { selectedWorkflow: id } = state();
  // Started past the store, this run is unknown to it. Without callbacks the call simply gives the
  // run back once it waits for its answer.
  const { data } = await apiClient.runStream(id, "latest", []);
  const { runId } = data as { runId: string };
  const answer = { requestId: "crossroads", values: { way: "on" } };
  const begun = Promise.withResolvers<unknown>();
  const callbacks = { onRuntimeEvent: begun.resolve };
  const goesOn = apiClient.submitUserInputStream(id, runId, answer, callbacks);
  await begun.promise;
  await selectRun(runId);
  await store.until(() => readShown().includes("You went on."));
  await apiClient.cancelRun(id, runId);
  await goesOn;
  // The shown run and its entry in the history are separate pieces of state, so both are awaited.
  await store.until(() => readShown()[0] === "aborted" && readHistory()[0] === "aborted");

  // Whoever comes back to the project finds those that there were meanwhile.
  await apiClient.runStream(id, "latest", []);
  // Selecting the project that is already selected must read the history again: it held one run,
  // and now there are two.
  await selectWorkflow(id, "server");
  await store.until(() => readHistory().length === 2);
});

test("what the server refuses is told, and what comes after a change of accounts is dropped", async (t) => {
  // Each call of `runStream` adds a promise here, and the test settles the last one when it wants
  // the server to answer. This lets something happen between request and answer.
  const answers: PromiseWithResolvers<{ errCode: number; errMessage: string }>[] = [];
  t.mock.method(apiClient, "runStream", () => {
    answers.push(Promise.withResolvers());
    return answers.at(-1)!.promise;
  });
  // Signs in, selects a server project and starts a run. The promise it gives back stays open
  // until the last entry of `answers` is settled.
  const start = () => {
    const user = { userId: "u", email: "ada@example.com", displayName: "Ada" };
    setConnection({ mode: "remote", serverUrl: "http://127.0.0.1:1", apiKey: "key", user });
    useDesktopStore.setState({ selectedWorkflow: "w", selectedProjectSource: "server" });
    return run([]);
  };
  let ended = start();
  answers.at(-1)!.resolve({ errCode: 500, errMessage: "No room." });
  await ended;
  // The server has no such run, and the user may look at it again.
  startNewWorkflowRun();
  await selectRun(state().runHistory[0]!.runId);
  const { status, stderr } = state().selectedRun!;
  assert.deepEqual([status, stderr, readHistory()], ["failed", "No room.", ["failed"]]);

  // A 401 is shown as an error in the output, where the user can sign in, but it must neither sign
  // the user out nor leave the project.
  ended = start();
  answers.at(-1)!.resolve({ errCode: 401, errMessage: "Who are you?" });
  await ended;
  const { output, connection, selectedWorkflow } = state();
  assert.partialDeepStrictEqual(output, { type: "error", errCode: 401 });
  assert.deepEqual([connection.user?.displayName, selectedWorkflow], ["Ada", "w"]);

  ended = start();
  // The account changes while the request is under way. The order matters: had the answer come
  // first, the refusal would have been recorded as a failed run, whereas now neither history nor
  // memory may hold anything of it.
  setConnection({ apiKey: "another", user: { ...connection.user!, userId: "another" } });
  answers.at(-1)!.resolve({ errCode: 500, errMessage: "No room." });
  await ended;
  assert.deepEqual([state().runHistory, state().serverRuntimeRunMemory], [[], {}]);
});

test("a run whose connection breaks is followed to its end, or until somebody stops it", async (t) => {
  const store = await openServerProject(t);
  // The real method is kept before it is replaced, because the replacement still sends the answer
  // through it.
  const answer = apiClient.submitUserInputStream;
  // A gateway gives up on the run as soon as it goes on; the server doesn't notice.
  t.mock.method(apiClient, "submitUserInputStream", (...args: Parameters<typeof answer>) => {
    // The store gets its response as soon as `user_input_resolved` arrives, while the real request
    // goes on behind it. The store's signal isn't passed on, so giving up here doesn't stop the
    // real stream.
    const broken = Promise.withResolvers<ApiResponse>();
    const onRuntimeEvent = (event: RuntimeEvent) => {
      args[3]?.onRuntimeEvent?.(event);
      if (event.type !== "user_input_resolved") return;
      broken.resolve({ errCode: -1, errMessage: "The line is dead." });
    };
    void answer(args[0], args[1], args[2], { onRuntimeEvent });
    return broken.promise;
  });
  const getRun = t.mock.method(apiClient, "getRun");
  const lost = { errCode: -1, errMessage: "Nobody is there.", isUnanswered: true } as const;
  // The first question about the run gets no answer either, and later ones reach the server. One
  // lost request must not make the run count as failed.
  getRun.mock.mockImplementationOnce(async () => lost);
  await run([]);
  await submitUserInput(state().selectedRun!.runId, findQuestion(), { way: "home" });
  assert.deepEqual(readShown(), ["success", "A crossroads.", "You went home."]);

  await run([]);
  const { runId } = state().selectedRun!;
  const { mock } = t.mock.method(apiClient, "listRuns");
  const goesOn = submitUserInput(runId, findQuestion(), { way: "on" });
  // A call of `listRuns` shows that the store has noticed the broken connection and is asking how
  // the run stands. Until it learns of an end, the run has to stay "running".
  await store.until(() => mock.callCount() > 0);
  assert.equal(readShown()[0], "running");
  // The server hears of it as soon as it can be reached.
  t.mock.method(apiClient, "cancelRun").mock.mockImplementationOnce(async () => lost);
  // The first cancelling is lost on its way. The page shows the run as aborted all the same, and
  // the last check proves that the server was told later.
  await cancelWorkflowRun(runId);
  await goesOn;
  assert.deepEqual(readHistory(), ["aborted", "success"]);
  await untilServerHasStopped();
});

test("a run that its server has stopped with the connection has failed, and asks nothing again", async (t) => {
  const question = { requestId: "q", nodeName: "ask", title: "?", params: [], createdAt: "" };
  const run = createLiveLocalRunRecord({ runId: "r", workflowName: "w", startedAt: "2026-01-01" });
  // The same waiting record is shown and kept as live, as it would be after a run has stopped at
  // its question. No server takes part in this test.
  const waiting = { ...run, status: "waiting_for_input", pendingUserInput: question };
  useDesktopStore.setState({
    selectedWorkflow: "w",
    selectedProjectSource: "server",
    selectedRun: waiting,
    serverRuntimeRunMemory: { w: [waiting] },
  });
  const resolved = { type: "user_input_resolved", runId: "r", workflowName: "w", requestId: "q" };
  t.mock.method(apiClient, "submitUserInputStream", async (...args: unknown[]) => {
    // This event moves the run on from its question before the line breaks. If it still waited,
    // `submitUserInput` would restore the question and return the error's code.
    (args[3] as RunStreamCallbacks).onRuntimeEvent!(resolved as never);
    return { errCode: -1, errMessage: "The line is dead." };
  });
  // The server calls the run aborted, but nobody here has stopped it. It is therefore shown as
  // failed, with the message of the broken connection, and 0 still says that the answer was taken.
  const stopped = { errCode: 0, errMessage: "", data: { status: "aborted" } };
  t.mock.method(apiClient, "listRuns", async () => ({ errCode: 0, errMessage: "", data: [] }));
  t.mock.method(apiClient, "getRun", async () => stopped);
  assert.equal((await submitUserInput("r", question, {})).errCode, 0);
  const { status, stderr } = state().selectedRun!;
  assert.deepEqual([status, stderr, state().loading], ["failed", "The line is dead.", false]);
});

test("a run ends as its server says when its connection has fallen silent", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const connection = Promise.withResolvers<AbortSignal>();
  t.mock.method(apiClient, "runStream", async (...args: Parameters<typeof apiClient.runStream>) => {
    // The connection tells that the run has started, shows one sign of life and then never
    // settles, so only the store's own timers can find out what became of the run.
    args[3]!.onRuntimeEvent!({ type: "workflow_started", runId: "r", workflowName: "w" } as never);
    args[3]!.onMove!();
    connection.resolve(args[4]!.signal!);
    return new Promise(() => {});
  });
  const createAnswer = (data: unknown) => ({ errCode: 0, errMessage: "", data }) as never;
  const running = { runId: "r", status: "running", createdAt: "2026-05-01T10:00:00.000Z" };
  // The first two lists name the run as running, and each later one is empty. The length left over
  // tells how often the store has asked.
  const lists = [[running], [running]];
  t.mock.method(apiClient, "listRuns", async () => createAnswer(lists.shift() ?? []));
  // A server may know only runs that have ended.
  const answers = [{ errCode: 404, errMessage: "Unknown." }, createAnswer({ status: "success" })];
  const getRun = t.mock.method(apiClient, "getRun", async () => answers.shift()!);
  useDesktopStore.setState({ selectedWorkflow: "w", selectedProjectSource: "server" });
  const ended = run([]);
  const signal = await connection.promise;
  // Time moves one second at a time, with a real turn of the event loop after each. A single big
  // tick would pass over timers that are set only after an awaited answer. `pause` must stay a
  // real timer here, as a mocked one would wait for a tick that never comes.
  const pass = async (seconds: number) => {
    for (; seconds > 0; seconds -= 1) {
      t.mock.timers.tick(1000);
      await pause(0);
    }
  };
  // After 15 seconds of silence nobody has asked yet. Five more use up both lists, so the run has
  // been found running twice by second 20.
  await pass(15);
  assert.equal(lists.length, 2);
  await pass(5);
  // While it goes on, its report isn't read.
  assert.deepEqual([lists.length, getRun.mock.callCount()], [0, 0]);
  await pass(30);
  await ended;
  // Empty `answers` prove that the 404 wasn't taken for the end and `getRun` was asked again. The
  // silent request is aborted once the end is known.
  assert.deepEqual([readShown(), signal.aborted, answers], [["success"], true, []]);
});

test("a run that is stopped before it has told anything ends on its server as soon as it has a name", async (t) => {
  // The arguments of each request are kept, so that the test can later play the server through
  // their callbacks.
  const sent: Parameters<typeof apiClient.runStream>[] = [];
  t.mock.method(apiClient, "runStream", (...args: Parameters<typeof apiClient.runStream>) => {
    sent.push(args);
    return new Promise(() => {});
  });
  const stopped = { errCode: 0, errMessage: "", data: { cancelled: true } };
  const cancelRun = t.mock.method(apiClient, "cancelRun", async () => stopped);
  const user = { userId: "u", email: "ada@example.com", displayName: "Ada" };
  setConnection({ mode: "remote", serverUrl: "http://127.0.0.1:1", apiKey: "key", user });
  const stopAtOnce = async () => {
    useDesktopStore.setState({ selectedWorkflow: "w", selectedProjectSource: "server" });
    const ended = run([]);
    // `run` must have put its record into the store before its first `await`, because the id is
    // read right after the call. It is the page's own id, as the server hasn't named the run yet.
    await cancelWorkflowRun(state().selectedRun!.runId);
    await ended;
    assert.equal(readShown()[0], "aborted");
    const [, , , callbacks, options] = sent.at(-1)!;
    // The run already counts as aborted here, but the request has to stay open: only its first
    // event tells the id under which the server can be asked to stop.
    assert.equal(options!.signal!.aborted, false);
    return (runId: string) => {
      callbacks!.onRuntimeEvent!({ type: "workflow_started", runId, workflowName: "w" } as never);
      assert.equal(options!.signal!.aborted, true);
    };
  };
  (await stopAtOnce())("r");
  // The cancelling is sent in answer to the event, so it gets a turn of the event loop before it
  // is checked.
  await pause(0);
  assert.deepEqual(cancelRun.mock.calls[0]!.arguments, ["w", "r"]);
  assert.partialDeepStrictEqual(state().runHistory, [{ runId: "r", status: "aborted" }]);

  const begin = await stopAtOnce();
  // With another account signed in, the late name still closes the request, but nothing may be
  // cancelled in the new account's name. The count stays at the one call from before.
  setConnection({ apiKey: "another", user: { ...user, userId: "another" } });
  begin("s");
  assert.equal(cancelRun.mock.callCount(), 1);
});
