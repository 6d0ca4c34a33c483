import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { LocalRunResult } from "../../host/runs/types.ts";
import type { WorkflowStructureResult } from "../model/projects/index.ts";
import type { RuntimeEvent } from "../model/runs/index.ts";
import { startConversationQueues } from "./conversations/conversation-queue.ts";
import {
  promoteConversationQueuedInput,
  run,
  runConversation,
  submitUserInput,
  useDesktopStore,
} from "./index.ts";
import { enqueueLocalRuntimeEvent, flushPendingRuntimeEvents } from "./runs/runtime-events.ts";

initI18n({ preference: "en" });

/** What the page asks of the host, and how the test lets the host answer. */
let asked: { args: any[]; answer: PromiseWithResolvers<any> }[] = [];
/**
 * The position of the arguments depends on the call. For a run, args[1] holds the command line
 * arguments and args[2] the request id; for an answer to a question they are the project, the run,
 * and an object with the values and the execution's request id.
 */
const ask = (...args: unknown[]) => {
  const answer = Promise.withResolvers();
  asked.push({ args, answer });
  return answer.promise;
};
const orvantaDesktop = {
  runLocalProject: ask,
  submitLocalWorkflowUserInput: ask,
  cancelOrvantaCli: async () => ({ cancelled: true }),
  openLocalDesktopState: async () => ({
    workflowConversations: {},
    localRunRecords: {},
    liveRuns: [],
    lastEventOrder: 0,
  }),
  readLocalMessages: async () => undefined,
  completeLocalDesktopStateMigration: async () => {},
  saveLocalConversationChanges: async () => {},
};
// Imports are evaluated before this line, so the store's modules can reach for the window only
// when their functions are called.
Object.assign(globalThis, { window: { orvantaDesktop } });

const initialState = useDesktopStore.getState();
beforeEach(() => {
  asked = [];
  // With true the state is replaced rather than merged, so nothing that an earlier test has set
  // stays behind. The project "p" is the one that the events below are sent for.
  useDesktopStore.setState({ ...initialState, selectedWorkflow: "p" }, true);
});

const identity = { runId: "r", workflowName: "W" };
/**
 * One execution id for all chunks, so that they belong to the same output of the same node.
 */
const output = { ...identity, nodeName: "output", executionId: "e" };
const question = {
  requestId: "q",
  nodeName: "ask",
  title: "?",
  params: [],
  createdAt: "2026-01-01",
};

/**
 * The request id has to be the one that the store made for the run, which is why the tests take it
 * from the recorded arguments.
 */
function tell(requestId: string, ...events: object[]): void {
  for (const event of events) {
    enqueueLocalRuntimeEvent({ projectId: "p", requestId, event: event as RuntimeEvent });
  }
}

/**
 * One text for each item, in the order in which the items are shown; an empty list while no run is
 * selected.
 */
function readShown(): string[] {
  const outputs = useDesktopStore.getState().selectedRun?.report.outputs ?? [];
  return outputs.flatMap(({ output: { items } }) => items.map(({ content }) => String(content)));
}

/**
 * Plain text names no item, unlike the deltas below, which say which item they extend.
 */
const chunk = (text: string) => ({ type: "node_chunk", ...output, chunk: text });
const delta = (itemId: string, text: string) => ({
  type: "node_chunk",
  ...output,
  chunk: { type: "output_item_delta", itemId, delta: text },
});
const start = (id: string) => ({
  type: "node_chunk",
  ...output,
  chunk: { type: "output_item_start", item: { id, content: "" } },
});

test("events that arrive together take effect in their order", () => {
  // Not awaited, since the host never answers in this test; only the events matter.
  void run([]);
  const { requestId } = asked[0]!.args[2];
  // After these five, "a" holds "12" and "b" holds "x". The second batch brings "b" to "xy",
  // starts "a" anew and adds "3" and "4".
  tell(requestId, start("a"), delta("a", "1"), start("b"), delta("b", "x"), delta("a", "2"));
  // It empties the item: what comes before it must not be joined with what comes after.
  tell(requestId, delta("b", "y"), start("a"), delta("a", "3"), delta("a", "4"));
  flushPendingRuntimeEvents();
  // The restarted item keeps its place before "b". Had the deltas of "a" been joined across its
  // second start, "1" and "2" would still be there or "3" and "4" would be gone.
  assert.deepEqual(readShown(), ["34", "xy"]);
});

test("a run whose process dies keeps its one place and what it has shown", async () => {
  const ended = run(["--x"]);
  const { args, answer } = asked[0]!;
  // This event tells the page the run id "r", the same that the host's record carries at the end.
  tell(args[2].requestId, { type: "workflow_started", ...identity, startedAt: "2026-01-01" });
  tell(args[2].requestId, chunk("So far "), chunk("so good."));
  flushPendingRuntimeEvents();
  const { report } = useDesktopStore.getState().selectedRun!;
  // As the host has kept it.
  const reportAtEnd = { ...report, status: "failed", endedAt: "2026-01-01" };
  const runRecord = { runId: "r", status: "failed", exitCode: 7, report: reportAtEnd };
  // The process left no report of its own, so what is shown at the end can come only from the
  // events and the record.
  answer.resolve({ exitCode: 7, stdout: "", stderr: "Killed", report: null, runRecord });
  await ended;
  const { runHistory, localRunRecords, selectedRun } = useDesktopStore.getState();
  assert.deepEqual(readShown(), ["So far so good."]);
  // One entry in each list: the record of the host has to replace the run that the events built
  // up, not join it.
  assert.deepEqual(
    [runHistory, localRunRecords["p"]!].map((runs) => runs.map(({ runId }) => runId)),
    [["r"], ["r"]],
  );
  assert.equal(selectedRun!.status, "failed");
});

test("a question is answered when its run has ended, and stays open when the answer is refused", async () => {
  const ended = run([]);
  const { args, answer } = asked[0]!;
  tell(args[2].requestId, { type: "user_input_requested", ...identity, request: question });
  flushPendingRuntimeEvents();
  const answered = submitUserInput("r", question, { way: "cave" });
  // Lets all promises that are ready go on, so an answer sent too early would already be in the
  // list.
  await new Promise(setImmediate);
  assert.equal(asked.length, 1, "the host still runs the workflow");

  // As the host has kept it.
  const report = { ...useDesktopStore.getState().selectedRun!.report, endedAt: "2026-01-01" };
  const runRecord = { runId: "r", status: "waiting_for_input", pendingUserInput: question, report };
  answer.resolve({ runRecord, report: null } as unknown as LocalRunResult);
  await ended;
  await new Promise(setImmediate);
  // The end of the run has released the answer, which goes to the host as a second request with an
  // id of its own.
  const [projectId, runId, { values, executionRequestId }] = asked[1]!.args;
  assert.deepEqual([projectId, runId, values], ["p", "r", { way: "cave" }]);

  // The run seems to go on before the host refuses, so the store has to take back a state that has
  // already moved.
  tell(executionRequestId, { type: "node_started", ...output, startedAt: "2026-01-01" });
  asked[1]!.answer.reject(new Error("The folder is gone."));
  // A refusal is returned as an answer with a code, not thrown.
  assert.deepEqual(await answered, { errCode: -1, errMessage: "The folder is gone." });
  const restored = useDesktopStore.getState().selectedRun!;
  assert.deepEqual([restored.status, restored.pendingUserInput], ["waiting_for_input", question]);
});

test("messages wait for the answer before them, one goes first, and none is lost", async (t) => {
  // The conversations are emptied first, so that no queued message is left to start when the open
  // requests are rejected.
  t.after(() => {
    useDesktopStore.setState({ workflowConversations: {} });
    for (const { answer } of asked) answer.reject(new Error("The test is over."));
  });
  startConversationQueues();
  const structure = { conversation: { inputQueue: { enabled: true } } };
  useDesktopStore.setState({ structure: { structure } as unknown as WorkflowStructureResult });
  const send = (text: string) => runConversation({ args: [text], messageText: text });
  const readSession = () => useDesktopStore.getState().workflowConversations["p"]!.sessions[0]!;
  const readAsked = () => asked.map(({ args }) => args[1][0]);

  // Message "0" runs, "1" to "24" wait, and "25" gets false because the queue is full.
  const taken = await Promise.all(Array.from({ length: 26 }, (_, place) => send(String(place))));
  assert.equal(taken.indexOf(false), 25, "24 wait for the first; the composer keeps the last");
  assert.deepEqual(readAsked(), ["0"]);

  asked[0]!.answer.reject(new Error("It can't start."));
  await new Promise(setImmediate);
  // A failed start doesn't block the queue: "1" follows, which leaves "2" to "24", 23 messages.
  assert.deepEqual(readAsked(), ["0", "1"]);

  const { conversationId } = readSession();
  const promote = (place: number) =>
    promoteConversationQueuedInput(conversationId, readSession().queuedInputs![place]!.id);
  await promote(5);
  // Place 5 in the queue that starts with "2" is "7". It goes ahead although "1" has had no answer
  // yet, and 22 messages remain.
  assert.deepEqual(readAsked(), ["0", "1", "7"]);
  assert.equal(readSession().queuedInputs!.length, 22);

  // The application ends, and with it whatever runs.
  const { requestId } = asked[2]!.args[2];
  const event = { type: "workflow_aborted", ...identity, reason: "SIGTERM" };
  enqueueLocalRuntimeEvent({ projectId: "p", requestId, conversationId, event } as never);
  flushPendingRuntimeEvents();
  // An abort frees the conversation but starts nothing by itself: there are still three requests,
  // and the queue waits for the user.
  assert.deepEqual([readSession().activeRequestId, asked.length], [undefined, 3]);
  await promote(0);
  // Promoting the first place takes up the queue again, with "2", the oldest that still waits.
  assert.deepEqual(readAsked(), ["0", "1", "7", "2"]);
  assert.equal(readSession().activeRequestId, asked[3]!.args[2].requestId);
});
