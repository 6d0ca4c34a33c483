/*
 * Checks that a message waiting behind an answer is sent by itself once that answer has ended.
 * Each test prepares a store, sends two messages of which the second has to wait, and lets the
 * first answer end by cancelling it or by itself. The local tests then poll the store until both
 * turns are complete, as their runs take time; the server test replaces the stream and counts its
 * calls.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { test, type TestContext } from "node:test";
import { promisify } from "node:util";
import { openNewProject } from "@orvanta/testing/application";
import { startSignedInStore, startTestStore, type TestStore } from "@orvanta/testing/store";
import { apiClient } from "../../server/index.ts";
import {
  cancelConversationRun,
  cancelPendingUserInputRun,
  createConversation,
  loadWorkflows,
  readConversationsOfPlace,
  readOpenPlace,
  runConversation,
  saveDraft,
  selectWorkflow,
  setConnection,
  updateFileContent,
  useDesktopStore,
} from "../index.ts";
import { hydrateLocalDesktopState } from "./index.ts";
import { startConversationQueues } from "./conversation-queue.ts";

// One subscription serves all tests below. It has to exist before they change the store, since the
// queue moves on only when it hears of a change.
startConversationQueues();

/** Opens a project whose answers end when they are cancelled. To "ask" it asks back, and addresses it visits. */
async function openProject(t: TestContext): Promise<TestStore> {
  const store = await startTestStore(t);
  // The first argument picks the behaviour: "wait" loops every 10 ms until the run is aborted, and
  // an address is fetched without awaiting it. "next" fits no branch, so its run ends at once.
  const { id } = await openNewProject(
    store.application,
    `const ask = workflow.createUserInputNode({ name: "question", params: [{ name: "way", flag: "--way" }] });
    if (URL.canParse(args[0])) fetch(args[0]).catch(() => {});
    if (args[0] === "ask") await workflow.runNode(ask, {}, context);
    while (args[0] === "wait" && !context.abortSignal.aborted)
      await new Promise((resolve) => setTimeout(resolve, 10));`,
  );
  await loadWorkflows({ selectDefault: false });
  await selectWorkflow(id);
  // Until the stored conversations have been read, changes to them are not saved.
  await hydrateLocalDesktopState();
  return store;
}

/**
 * Relies on the conversation that send has just begun standing first in its place.
 */
const readSession = (place = readOpenPlace()) => readConversationsOfPlace(place)!.sessions[0]!;

/** Sends messages, of which only the first is answered at once. */
async function send(messages: string[], place = readOpenPlace()): Promise<void> {
  // Switches the input queue on, which the project code doesn't do. The cast is there because only
  // this part of a structure is given.
  const structure = { structure: { conversation: { inputQueue: { enabled: true } } } } as never;
  createConversation(place);
  for (const messageText of messages) {
    // This wait must not last until the answer is complete: after "wait" the loop has to go on to
    // "next" while the first run is still busy.
    await runConversation({ args: [messageText], messageText }, place, "", structure);
  }
}

/**
 * Each turn adds the user's message and its answer, so two turns make 4. The second turn may have
 * both while its run still works, hence the look at the active request.
 */
const hasAnsweredTwo = (place = readOpenPlace()) => {
  const { messages, activeRequestId } = readSession(place);
  return messages.length === 4 && !activeRequestId;
};

test("what waits behind an answer goes on when the user ends that, whoever hears of it first", async (t) => {
  const store = await openProject(t);
  await send(["wait", "next"]);
  await store.until(() => readSession().activeRunId);
  // With the host's cancel call held back, the active request has to disappear before the host has
  // answered.
  const release = store.hold("cancelOrvantaCli");
  const cancelled = cancelConversationRun(readSession().conversationId);
  await store.until(() => !readSession().activeRequestId);
  release();
  await cancelled;
  await store.until(() => hasAnsweredTwo());

  await send(["ask", "next"]);
  await store.until(({ localRunRecords }) =>
    localRunRecords[readOpenPlace().workflowId]!.some(
      ({ status }) => status === "waiting_for_input",
    ),
  );
  // This time the run is cancelled by its ID, not through the conversation, and the queue has to
  // go on all the same.
  await cancelPendingUserInputRun(readSession().activeRunId!);
  await store.until(() => hasAnsweredTwo());
});

test("what waits is sent whatever is open, but not over files that the user has not saved there", async (t) => {
  const store = await openProject(t);
  const { workflowId } = readOpenPlace();
  const { id } = await openNewProject(store.application, "");
  await loadWorkflows({ selectDefault: false });
  assert.equal(await selectWorkflow(id), true);
  // As the developer assistant talks about the open project.
  const place = { workflowId, source: "local", contextKey: id } as const;
  await send(["wait", "next"], place);
  // Leaves the open project with an unsaved file. The conversation's context key names that
  // project, so its queue is held back.
  updateFileContent("index.ts", "");
  await cancelConversationRun(readSession(place).conversationId, place);
  assert.equal(readSession(place).activeRequestId, undefined);
  // Saving empties the list of unsaved files, and that change of the store sets the queue going
  // again.
  await saveDraft();
  await store.until(() => hasAnsweredTwo(place));
});

test("what waits for a server is sent once that is there again", async (t) => {
  await startSignedInStore(t);
  // The stream never settles, so no turn ends by itself and the number of calls tells how many
  // messages were sent.
  const { mock } = t.mock.method(apiClient, "runStream", () => new Promise(() => {}));
  useDesktopStore.setState({ selectedWorkflow: "p", selectedProjectSource: "server" });
  await send(["wait", "next"]);
  setConnection({ status: "error" });
  await cancelConversationRun(readSession().conversationId);
  assert.equal(mock.callCount(), 1);
  // Store subscribers run within the change itself, so the second call is expected right away,
  // without polling.
  setConnection({ status: "connected" });
  assert.equal(mock.callCount(), 2);
});

test("what waits behind an answer doesn't wait for requests that nobody answers", async (t) => {
  const store = await openProject(t);
  const server = createServer(() => {});
  await once(server.listen(0, "127.0.0.1"), "listening");
  t.after(() => server.close().closeAllConnections());
  await send([`http://127.0.0.1:${(server.address() as AddressInfo).port}`, "next"]);
  await store.until(() => hasAnsweredTwo());
  // One connection is still open after both turns: the request of the first run was never
  // answered, and yet held up nothing.
  assert.equal(await promisify(server.getConnections.bind(server))(), 1);
});
