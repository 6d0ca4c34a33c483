import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore, type TestStore } from "@orvanta/testing/store";
import { findRuntimeEventRunRecord } from "../../model/runs/index.ts";
import {
  cancelConversationRun,
  cancelPendingUserInputRun,
  createConversation,
  loadWorkflows,
  readConversationsOfPlace,
  readOpenPlace,
  runConversation,
  selectWorkflow,
  useDesktopStore,
} from "../index.ts";
import { hydrateLocalDesktopState } from "./index.ts";
import { startConversationQueues } from "./conversation-queue.ts";

startConversationQueues();

/** Opens a project whose answers end when they are cancelled. To "ask" it asks back. */
async function openProject(t: TestContext): Promise<TestStore> {
  const store = await startTestStore(t);
  const { id } = await openNewProject(
    store.application,
    `const ask = workflow.createUserInputNode({ name: "question", params: [{ name: "way", flag: "--way" }] });
    if (args[0] === "ask") await workflow.runNode(ask, {}, context);
    while (args[0] === "wait" && !context.abortSignal.aborted)
      await new Promise((resolve) => setTimeout(resolve, 10));`,
  );
  await loadWorkflows({ selectDefault: false });
  await selectWorkflow(id);
  await hydrateLocalDesktopState();
  return store;
}

const readSession = () => readConversationsOfPlace(readOpenPlace())!.sessions[0]!;

/** Sends messages, of which only the first is answered at once. */
async function send(...messages: string[]): Promise<void> {
  const structure = { structure: { conversation: { inputQueue: { enabled: true } } } } as never;
  createConversation();
  for (const messageText of messages) {
    await runConversation({ args: [messageText], messageText }, undefined, undefined, structure);
  }
}

test("what waits behind an answer goes on when the user ends that, whoever hears of it first", async (t) => {
  const store = await openProject(t);
  const isDone = () => readSession().messages.length === 4 && !readSession().activeRequestId;
  await send("wait", "next");
  await store.until(() => readSession().activeRunId);
  const release = store.hold("cancelOrvantaCli");
  const cancelled = cancelConversationRun(readSession().conversationId);
  await store.until(() => !readSession().activeRequestId);
  release();
  await cancelled;
  await store.until(isDone);

  await send("ask", "next");
  const findQuestion = () => {
    const { activeRunId: runId } = readSession();
    const run = findRuntimeEventRunRecord(useDesktopStore.getState(), readOpenPlace().workflowId, {
      runId,
    });
    return run?.status === "waiting_for_input" && run;
  };
  await store.until(findQuestion);
  await cancelPendingUserInputRun(readSession().activeRunId!);
  await store.until(isDone);
  assert.deepEqual(
    readSession().messages.map(({ status }) => status),
    ["success", "failed", "success", "success"],
  );
});
