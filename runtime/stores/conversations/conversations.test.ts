/*
 * Checks the conversation contexts against a key-value store in a temporary folder, which is made
 * before each test and removed after it. The tests open the same conversation repeatedly through
 * openConversation, with or without a run id, to imitate later runs and restarts of one run. The
 * kv and titles variables are shared: openConversation reads the current kv, and title changes
 * collect in titles.
 */
import assert from "node:assert/strict";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, test } from "node:test";

import { createLocalWorkflowKVStore, createWorkflowKVContext } from "../key-values/index.ts";
import type { WorkflowKVContext } from "../key-values/index.ts";
import {
  createDisabledWorkflowConversationContext,
  createWorkflowConversationContext,
} from "./index.ts";
import type { WorkflowConversationMessage, WorkflowConversationTitleChange } from "./index.ts";

const workflowName = "chat";
let rootDir: string;
let kv: WorkflowKVContext;
let titles: WorkflowConversationTitleChange[];

/**
 * Each call builds a new context over the same kept data, so nothing is carried over in memory by
 * the context itself. The blanks around the id check that it is trimmed.
 */
const openConversation = (runId?: string) =>
  createWorkflowConversationContext({
    workflowName,
    runId,
    conversationId: " talk ",
    kv,
    onTitleChange: (change) => void titles.push(change),
  });

beforeEach(() => {
  rootDir = mkdtempSync(path.join(tmpdir(), "orvanta-talk-"));
  const store = createLocalWorkflowKVStore({ rootDir });
  // Bound to "talk" without blanks, the id that openConversation's " talk " is trimmed to.
  kv = createWorkflowKVContext({ store, workflowName, conversationId: "talk" });
  titles = [];
});

afterEach(() => rmSync(rootDir, { recursive: true }));

test("a later run reads what an earlier one kept", async () => {
  const conversation = openConversation();
  assert.equal(conversation.conversationId, "talk");
  const fresh = await conversation.getValue();
  assert.deepEqual([fresh.messages, fresh.values, "title" in fresh], [[], {}, false]);
  // Reading a fresh conversation must not write one: the key that holds the state is still empty.
  assert.equal(await kv.conversation.getValue("conversation.state"), undefined);

  await conversation.setValue(" mood ", "good");
  await conversation.setValue("gone", 1);
  // Setting undefined removes the key, as the check on values below shows: only "mood" is left,
  // its own key trimmed.
  await conversation.setValue("gone", undefined);
  await conversation.appendMessage({ role: "user", content: "Hello" });
  const written = await conversation.appendMessage({
    role: "assistant",
    content: "Hi",
    metadata: { model: "m" },
  });

  const state = await openConversation().getValue();
  // The JSON round trip drops keys whose value is undefined; the strict comparison would otherwise
  // count them as differences.
  assert.deepEqual(state, JSON.parse(JSON.stringify(written)));
  assert.deepEqual(state.values, { mood: "good" });
  // Ids and creation times differ from run to run, so they are taken out before comparing.
  assert.deepEqual(
    state.messages.map(({ id: _id, createdAt: _time, ...message }) => message),
    [
      { role: "user", content: "Hello" },
      { role: "assistant", content: "Hi", metadata: { model: "m" } },
    ],
  );
});

test("a run that starts anew doesn't say again what it has said", async () => {
  // Each call opens the conversation anew, so a second call with the same run id stands for a
  // restart of that run.
  const say = async (runId: string, ...texts: string[]) => {
    const conversation = openConversation(runId);
    let messages;
    for (const content of texts) {
      ({ messages } = await conversation.appendMessage({ role: "assistant", content }));
    }
    return messages?.map(({ content }) => content).join();
  };
  assert.equal(await say("1", "ha", "ha"), "ha,ha");
  // The first two "ha" match the two that run "1" has kept, so only the third is added: 2 + 1 = 3.
  // Equal texts within one start still count separately.
  assert.equal(await say("1", "ha", "ha", "ha"), "ha,ha,ha");
  // Another run id matches nothing kept by run "1", so the same text becomes a fourth message.
  assert.equal(await say("2", "ha"), "ha,ha,ha,ha");
});

test("a run that starts anew hears no later words of its own, until it says something else", async () => {
  const hear = async (talk: ReturnType<typeof openConversation>) =>
    (await talk.getValue()).messages.map(({ content }) => content).join();
  const earlier = openConversation("1");
  for (const content of ["Hi", "Call the tool", "Hello"]) {
    await earlier.appendMessage({ role: "user", content });
  }
  const conversation = openConversation("1");
  // All three kept messages came from run "1" itself, and its restart has repeated none of them
  // yet.
  assert.equal(await hear(conversation), "");
  // The state that a change returns is cut in the same way as the one that getValue reads.
  assert.deepEqual((await conversation.setValue("mood", "good")).messages, []);
  // "Hi" and "Hello" match kept messages, and "Call the tool" between them stays unheard because
  // it was passed over. "Call it" matches nothing, so it is appended and the whole conversation is
  // heard from then on. After that "Call the tool" counts as new and is appended a second time.
  const cases: [said: string, heard: string][] = [
    ["Hi", "Hi"],
    ["Hello", "Hi,Hello"],
    ["Call it", "Hi,Call the tool,Hello,Call it"],
    ["Call the tool", "Hi,Call the tool,Hello,Call it,Call the tool"],
  ];
  for (const [content, heard] of cases) {
    const { messages } = await conversation.appendMessage({ role: "user", content });
    assert.equal(messages.map((message) => message.content).join(), heard);
    assert.equal(await hear(conversation), heard);
  }
  // A different run hears everything at once, including what was appended after the restart.
  assert.equal(await hear(openConversation("2")), cases.at(-1)![1]);
});

test("a title is one line, and whoever shows it is told", async () => {
  const conversation = openConversation();
  // Runs of blanks and line breaks shrink to one space and the ends are trimmed, which gives "A
  // long title".
  const titled = await conversation.setTitle("  A \n\n long   title ");
  const cleared = await conversation.setTitle("  ");
  assert.equal(titled?.title, "A long title");
  // A blank title removes the key from the state, yet the listener is still called, with undefined
  // as the title.
  assert.equal("title" in cleared!, false);
  assert.deepEqual(titles, [
    { conversationId: "talk", title: "A long title", updatedAt: titled!.updatedAt },
    { conversationId: "talk", title: undefined, updatedAt: cleared!.updatedAt },
  ]);
});

test("changes made at the same time all stay, whatever the store can do", async () => {
  const values = new Map();
  // Offers nothing but reading and writing, so keeping simultaneous changes apart can't rest on
  // any further ability of the store.
  const plainStore = {
    getValue: async ({ key }: { key: string }) => values.get(key),
    setValue: async ({ key, value }: { key: string; value: unknown }) =>
      void values.set(key, value),
  };
  const plainContext = createWorkflowKVContext({
    store: plainStore,
    workflowName,
    conversationId: "talk",
  });
  for (const context of [kv, plainContext]) {
    // openConversation picks up the replaced kv on its next call, and beforeEach sets a new one
    // for the next test.
    kv = context;
    const conversation = openConversation();
    const numbers = Array.from({ length: 10 }, (_, index) => String(index));
    // All ten appends start before any is awaited. If each read the state and wrote it back
    // without regard to the others, later writes would erase earlier ones; the check also demands
    // the order of the calls.
    await Promise.all(
      numbers.map((content) => conversation.appendMessage({ role: "user", content })),
    );
    const { messages } = await conversation.getValue();
    assert.deepEqual(
      messages.map(({ content }) => content),
      numbers,
    );
  }
});

test("a message that would spoil the conversation is refused", async () => {
  const conversation = openConversation();
  const good = { role: "user", content: "Hello" };
  const { updatedAt } = await conversation.appendMessage(good as WorkflowConversationMessage);
  const endless: Record<string, unknown> = {};
  // A record that contains itself has no JSON form, so it is refused like metadata of the wrong
  // type.
  endless.self = endless;
  const cases: [object, RegExp][] = [
    [{ ...good, role: "bot" }, /role must be user, assistant, system or tool, not bot/],
    [{ ...good, content: 7 }, /content must be a string/],
    [{ ...good, metadata: ["a"] }, /metadata must be a record/],
    [{ ...good, metadata: new Date() }, /metadata must be a record/],
    [{ ...good, metadata: new Map() }, /metadata must be a record/],
    [{ ...good, metadata: endless }, /metadata must be a record/],
  ];
  for (const [message, expected] of cases) {
    await assert.rejects(conversation.appendMessage(message as WorkflowConversationMessage), {
      type: "input_validation",
      message: expected,
    });
  }
  await assert.rejects(conversation.setValue(" ", 1), {
    message: "Conversation state key must be a non-empty string.",
  });
  // A bigint has no JSON form either; only the rejection is checked here, not its message.
  await assert.rejects(conversation.setValue("a", 1n));
  // The unchanged time shows that none of the refused calls has written to the state.
  assert.equal((await conversation.getValue()).updatedAt, updatedAt);
});

test("a conversation needs an id and a place to be kept", async () => {
  const metadata = { workflow: workflowName };
  // A missing part of the configuration throws at creation, so assert.throws fits here, while the
  // disabled context below rejects on use.
  assert.throws(() => createWorkflowConversationContext({ workflowName, conversationId: "a" }), {
    message: "Workflow conversation is enabled, but no workflow KV context was configured.",
    metadata,
  });
  assert.throws(
    () => createWorkflowConversationContext({ workflowName, conversationId: " ", kv }),
    {
      message: "Workflow conversation is enabled, but no conversation id was configured.",
      metadata,
    },
  );
  const disabled = createDisabledWorkflowConversationContext();
  assert.equal(await disabled.setTitle("a"), undefined);
  await assert.rejects(disabled.getValue(), {
    message: /^Workflow conversation context is disabled/,
  });
});
