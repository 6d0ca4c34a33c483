/*
 * Runs the conversation side of the store against databases opened by openTestStore and checks
 * what is read back or what stands in the tables. Small builders make messages and sessions with
 * fixed times, so that a test names only the fields it is about. The central test saves the same
 * random conversations in three ways and expects equal tables after every step. The others cover
 * the limits on what is kept, the active session of each context, messages of runs that go on,
 * saves that fail and rows that can't be read.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import { trimWorkflowConversationState } from "@orvanta/shared/conversations";
import { fileReference, NOON, openTestStore, type TestStore } from "./store.testing.ts";
import type {
  ConversationChanges,
  ConversationMessage,
  ConversationSession,
  RuntimeConversationSnapshot,
  StoredFileReference,
  WorkflowConversations,
} from "./types.ts";

/**
 * Spelled out instead of imported, so that a change of the stored text shows up here.
 */
const INTERRUPTED = "Run interrupted before a final response was saved.";

/**
 * The content defaults to the id, which makes messages easy to tell apart. The given fields come
 * last and win even when undefined, which is how a message without a role is made further down.
 */
function message(id: string, fields: Partial<ConversationMessage> = {}): ConversationMessage {
  const times = { createdAt: NOON, updatedAt: NOON };
  return { id, role: "user", content: id, status: "success", ...times, ...fields };
}

/**
 * Sessions share the empty context and the same time unless told otherwise, so tests about order
 * or contexts have to set updatedAt or contextKey.
 */
function session(id: string, fields: Partial<ConversationSession> = {}): ConversationSession {
  const times = { createdAt: NOON, updatedAt: NOON };
  const texts = { contextKey: "", title: id, titleLocked: false };
  return { conversationId: id, ...texts, ...times, messages: [], ...fields };
}

/**
 * Gives later sessions later times: 1 stands for one minute after NOON, 500 for eight hours and
 * twenty minutes.
 */
const minutesAfterNoon = (minutes: number) =>
  new Date(Date.parse(NOON) + minutes * 60_000).toISOString();

/** What stands in the tables, whichever way it came there. */
function dump({ query }: TestStore) {
  // Sorting by the leading columns makes dumps comparable even if the rows were written in a
  // different order.
  return [
    query("SELECT * FROM conversation_sessions ORDER BY 1, 2"),
    query("SELECT * FROM conversation_messages ORDER BY 1, 2, 3"),
    query("SELECT * FROM conversation_queued_inputs ORDER BY 1, 2, 3"),
    query(
      "SELECT file_id, ref_kind, ref_id, workflow_id, message_id FROM file_refs ORDER BY 1, 2, 3",
    ),
  ];
}

// Covers each stored part of a session once: settings, attachments, items and queued inputs.
test("a session reads back as it was saved", (t) => {
  const { store, databasePath } = openTestStore(t);
  const saved = session("c", {
    contextKey: "project-1",
    titleLocked: true,
    composerParamValues: { tone: "dry" },
    toolPermissionPolicies: { shell: { enabled: true }, browser: {} },
    messages: [
      message("m1", { attachments: [fileReference("a")], requestId: "q" }),
      message("m2", { role: "assistant", items: [{ id: "i", title: "T", content: { x: 1 } }] }),
    ],
    queuedInputs: [{ id: "q", args: ["a"], messageText: "next", createdAt: NOON, updatedAt: NOON }],
  });
  // These fields tell of a run at work. They are saved along with the session but expected to be
  // absent when it is read.
  const live = { activeRequestId: "q", activeRunId: "r", queuedInputReady: true };
  // A workflow without sessions leaves no row behind, so "none" is not among what is read.
  store.replaceWorkflowConversations({
    w: { sessions: [{ ...saved, ...live }] },
    none: { sessions: [] },
  });
  // No active conversation was handed over. As the only session of its context, "c" becomes the
  // active one.
  const state = {
    activeConversationId: "c",
    activeConversationIds: { "project-1": "c" },
    sessions: [saved],
  };
  assert.deepEqual(store.readWorkflowConversations(), { w: state });
  // A second store on the same database has to find the same, so the answer can't rest on what the
  // first one remembers.
  const reopened = openTestStore(t, databasePath);
  assert.deepEqual(reopened.store.readWorkflowConversations(), { w: state });
});

test("the oldest of many sessions is read as long as a run answers in it", (t) => {
  const { store } = openTestStore(t);
  const addSession = (index: number) =>
    store.upsertRuntimeConversationMessage("w", {
      ...session(`s${index}`, { updatedAt: minutesAfterNoon(index) }),
      active: false,
      message: message("m"),
    });
  // This makes 501 sessions, s0 to s500, each a minute newer than the one before.
  for (let index = 0; index <= 500; index += 1) addSession(index);
  const readIds = () =>
    store.readWorkflowConversations().w!.sessions.map(({ conversationId }) => conversationId);
  // Only 500 are read, newest first: s0 falls out and s1 is the last.
  assert.deepEqual([readIds().length, readIds().at(-1)], [500, "s1"]);
  const run = { runId: "r", conversationId: "s0" };
  // A run that waits for input still answers in its conversation. It brings s0 back, and as the
  // count stays at 500, a newer session gives way.
  store.upsertLocalRunRecord("w", { ...run, status: "waiting_for_input" });
  assert.deepEqual([readIds().length, readIds().at(-1)], [500, "s0"]);
  // Once the run has ended, s0 is just the oldest session again and drops out.
  store.upsertLocalRunRecord("w", { ...run, status: "success" });
  assert.equal(readIds().at(-1), "s1");
});

/**
 * Plays the part of the page, which names its changes instead of sending everything. With a and b
 * before and a changed b and a new c after, it names b and c as sessions and a as removed.
 */
function nameChanges(
  before: WorkflowConversations,
  after: WorkflowConversations,
): ConversationChanges {
  // The state is trimmed first, as replaceWorkflowConversations does it; otherwise the two ways of
  // saving would start from different sessions.
  const { sessions, activeConversationIds = {} } = trimWorkflowConversationState(after);
  return {
    sessions: sessions.filter(
      (changed) => !before.sessions.some((known) => isDeepStrictEqual(known, changed)),
    ),
    runningMessageIds: [],
    removedConversationIds: before.sessions
      .map(({ conversationId }) => conversationId)
      .filter((id) => !sessions.some(({ conversationId }) => conversationId === id)),
    activeConversationIds,
  };
}

// Three stores get the same conversations: one as a whole on top of what it holds, one as named
// changes, one after being emptied. The emptied one sets the measure, since nothing old can be
// left in it.
test("saving what changed leaves the same as saving everything anew", (t) => {
  const changed = openTestStore(t);
  const named = openTestStore(t);
  const anew = openTestStore(t);
  let seed = 7;
  // A small generator with a fixed start, so each run of the test sees the same sequence and a
  // failure can be repeated. The first step gives 7 * 48271 = 337897, and random(3) makes 1 of it.
  // The products stay below 2^53 and are therefore exact.
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
  // Keeps each letter with a chance of two in three, so sessions and messages come and go between
  // the steps while their order stays.
  const pick = (names: string) => [...names].filter(() => random(3) > 0);
  // Contents and files come from three values each. That makes unchanged messages and files shared
  // by several messages frequent.
  const randomMessage = (id: string) =>
    message(id, {
      content: `${random(3)}`,
      ...(random(3) === 0 && { attachments: [fileReference(`${random(3)}`)] }),
    });
  // With four possible times, sessions of the same age are common, and the choice of the active
  // one has to come out the same for all three stores.
  const randomSession = (id: string) =>
    session(id, {
      title: `${random(2)}`,
      updatedAt: minutesAfterNoon(random(4)),
      messages: pick("mnop").map(randomMessage),
      queuedInputs: pick("qr").map((input) => ({
        ...randomMessage(input),
        args: [],
        messageText: "",
      })),
    });

  const randomConversations = () =>
    Object.fromEntries(
      pick("vw").map((workflow) => [workflow, { sessions: pick("abc").map(randomSession) }]),
    );

  let conversations = randomConversations();
  // Starts out empty, as the stores do, so the first step names every session as changed.
  let before: typeof conversations = {};
  for (let step = 0; step < 40; step += 1) {
    // Often the same again: then only what was written in between has to be undone.
    if (random(2) === 0) conversations = randomConversations();
    changed.store.replaceWorkflowConversations(conversations);
    // Both workflows are saved even when one is missing from the conversations: it then counts as
    // having no sessions, and those it had are named as removed.
    for (const workflow of ["v", "w"]) {
      const states = [before, conversations].map((all) => all[workflow] ?? { sessions: [] });
      named.store.saveConversationChanges(workflow, nameChanges(states[0]!, states[1]!));
    }
    before = conversations;
    // Without emptying it first, this store would go the same way as the first and prove nothing.
    anew.store.replaceWorkflowConversations({});
    anew.store.replaceWorkflowConversations(conversations);
    // Compares tables, not what is read, so that a leftover row or file reference is noticed as
    // well.
    assert.deepEqual(dump(changed), dump(anew));
    assert.deepEqual(dump(named), dump(anew));
    // Writes between the saves must not be taken for what the last save left.
    const live = { ...randomSession("a"), active: random(2) === 0, message: randomMessage("m") };
    // Only the first store gets these writes in between. The next whole save has to undo them,
    // even if the conversations are the same as before.
    changed.store.upsertRuntimeConversationMessage("w", live);
    // Moves the rows of one workflow to the other, so that they stand under an id the last save
    // did not give them.
    if (step % 4 === 0) changed.store.rebindWorkflowId("v", "w");
    // In steps 3, 8, 13 and so on the rows are changed by plain SQL, past the methods of the
    // store.
    if (step % 5 === 3)
      changed.query("UPDATE conversation_messages SET content = '', message_json = ''");
  }
});

// Guards against sharing objects between the store and its caller, in both directions.
test("the caller may change what it has saved or read", (t) => {
  const { store, databasePath } = openTestStore(t);
  const state = { w: { sessions: [session("c", { messages: [message("m", { items: [] })] })] } };
  store.replaceWorkflowConversations(state);
  // Changes the very object that was saved. The second save has to notice the new item although it
  // is handed the same objects.
  state.w.sessions[0]!.messages[0]!.items!.push({ id: "i", title: "New", content: "" });
  store.replaceWorkflowConversations(state);
  // Takes the item out of what was read, which must not reach the next reader.
  store.readWorkflowConversations().w!.sessions[0]!.messages[0]!.items!.pop();
  for (const reader of [store, openTestStore(t, databasePath).store]) {
    assert.equal(reader.readWorkflowConversations().w!.sessions[0]!.messages[0]!.items!.length, 1);
  }
});

// The page names "m" as running in both saves. What counts is whether something is stored of it
// already.
test("a page can't take back what a run has written into a message since", (t) => {
  const { store } = openTestStore(t);
  const save = (content: string) =>
    store.saveConversationChanges("w", {
      sessions: [session("c", { messages: [message("m", { content })] })],
      runningMessageIds: ["m"],
      removedConversationIds: [],
      activeConversationIds: {},
    });
  // Nothing is stored of the message yet, so the text of the page goes in although the message is
  // running.
  save("As the page began it.");
  const written = store.readRuntimeConversationMessage("w", "c", "m")!;
  assert.equal(written.message.content, "As the page began it.");
  written.message.content = "As the run has told it.";
  store.upsertRuntimeConversationMessage("w", written);
  // Now a row exists, and it stays as the run wrote it.
  save("As the page has heard it so far.");
  const [read] = store.readWorkflowConversations().w!.sessions;
  assert.equal(read!.messages[0]!.content, "As the run has told it.");
});

test("only the newest sessions and messages and the first queued inputs are kept", (t) => {
  const { store } = openTestStore(t);
  const numbers = (length: number) => Array.from({ length }, (_, index) => index);
  const input = (id: number) => ({ ...message(`${id}`), args: [], messageText: "" });
  // Session 509 is the newest, session 0 the oldest.
  const sessions = numbers(510).map((number) =>
    session(`${number}`, { updatedAt: minutesAfterNoon(number) }),
  );
  sessions[60]!.messages = numbers(2080).map((number) => message(`${number}`));
  sessions[60]!.queuedInputs = numbers(30).map(input);
  // Session 3 is among the ten that are dropped, so it can't stay the active one.
  store.replaceWorkflowConversations({ w: { activeConversationId: "3", sessions } });

  const state = store.readWorkflowConversations().w!;
  // Of 509 down to 0 the first 500 stay, which ends at 10. The newest, 509, takes over as the
  // active one.
  assert.deepEqual([state.sessions.length, state.sessions[499]!.conversationId], [500, "10"]);
  assert.deepEqual(state.activeConversationIds, { "": "509" });
  // Sorted newest first, index 449 is session 509 - 449 = 60, the one that was filled above.
  const { messages, queuedInputs } = state.sessions[449]!;
  // Messages lose their oldest: of 0 to 2079 the last 2000 begin at 80. Queued inputs lose their
  // latest instead: the first 24 end at 23.
  assert.deepEqual([messages.length, messages[0]!.id], [2000, "80"]);
  assert.deepEqual([queuedInputs!.length, queuedInputs!.at(-1)!.id], [24, "23"]);
});

test("every context has one active session", (t) => {
  // The sessions a and b belong to " x ", c and d to "constructor", e to the empty context. The
  // name "constructor" is one that every plain object inherits, so a careless lookup would find a
  // function under it.
  const { store, query } = openTestStore(t);
  const sessions = ["a", "b", "c", "d", "e"].map((id, index) =>
    session(id, { contextKey: index < 2 ? " x " : index < 4 ? "constructor" : "" }),
  );
  const active = () =>
    query(
      "SELECT context_key, conversation_id FROM conversation_sessions WHERE active = 1 ORDER BY 1",
    );
  // The choice for x is a known session and holds. "gone" is none, and the empty context has no
  // choice at all; both fall back to a session of their own.
  const activeConversationIds = { x: "b", constructor: "gone" };
  store.replaceWorkflowConversations({ w: { activeConversationIds, sessions } });
  // The context " x " is stored without its spaces, which is why the choice made for x applies to
  // it.
  assert.deepEqual(active(), [
    { context_key: "", conversation_id: "e" },
    { context_key: "constructor", conversation_id: "c" },
    { context_key: "x", conversation_id: "b" },
  ]);
});

describe("a message of a run that is still going on", () => {
  // A snapshot holds the session's own fields and the one message the run is writing.
  const live = (fields: Partial<RuntimeConversationSnapshot>): RuntimeConversationSnapshot => ({
    ...session("c"),
    active: true,
    message: message("m", { role: "assistant", status: "running", requestId: "q" }),
    ...fields,
  });

  test("is stored as interrupted, in its place", (t) => {
    const { store } = openTestStore(t);
    store.replaceWorkflowConversations({
      w: { sessions: [session("c", { messages: [message("m"), message("n")] })] },
    });
    // An empty content is replaced by the text about the interruption; the single space below is
    // content and stays.
    const empty = { ...live({}).message, content: "" };
    store.upsertRuntimeConversationMessage("w", live({ message: empty }));
    store.upsertRuntimeConversationMessage(
      "w",
      live({ message: { ...empty, id: "o", content: " " } }),
    );
    const { messages } = store.readWorkflowConversations().w!.sessions[0]!;
    // "m" keeps its place before "n", while "o", unknown until now, goes behind the last. The
    // request id is gone from both.
    assert.deepEqual(
      messages.map(({ id, status, content, requestId }) => [id, status, content, requestId]),
      [
        ["m", "failed", INTERRUPTED, undefined],
        ["n", "success", "n", undefined],
        ["o", "failed", " ", undefined],
      ],
    );
    // Ending the message counts as a change, so its time is no longer the one handed in.
    assert.notEqual(messages[0]!.updatedAt, NOON);
  });

  test("makes its session the active one of its context only", (t) => {
    const { store, query } = openTestStore(t);
    const composerParamValues = { tone: "dry" };
    // Workflow v has a session of the same id and context, which must not be touched by what
    // happens in w.
    store.replaceWorkflowConversations({
      v: { sessions: [session("c")] },
      w: { sessions: [session("c", { composerParamValues }), session("x", { contextKey: "x" })] },
    });
    store.upsertRuntimeConversationMessage("w", live({ conversationId: "new", title: "New" }));
    const active =
      "SELECT workflow_id || conversation_id AS id FROM conversation_sessions WHERE active = 1";
    const ids = () => query(`${active} ORDER BY 1`).map((row) => row.id);
    // In w the new session has taken the place of "c". The session of context x and the one in v
    // are still active.
    assert.deepEqual(ids(), ["vc", "wnew", "wx"]);
    // A snapshot that is not active switches off its own session only; none is chosen in its
    // stead.
    store.upsertRuntimeConversationMessage("w", live({ conversationId: "new", active: false }));
    assert.deepEqual(ids(), ["vc", "wx"]);
    const { sessions } = store.readWorkflowConversations().w!;
    const known = sessions.find((entry) => entry.conversationId === "c")!;
    // The settings of "c" outlive the messages written beside it.
    assert.deepEqual(known.composerParamValues, composerParamValues);
  });
});

// Each case throws at a different record, and the tables have to be as they were before the save.
describe("a save that fails changes nothing", () => {
  const attachment = { storage: "local" } as StoredFileReference;
  const cases: Record<string, ConversationSession[]> = {
    "two sessions of one id": [session("c"), session("c")],
    "two messages of one id": [session("c", { messages: [message("m"), message("m")] })],
    "a message without a role": [session("c", { messages: [message("m", { role: undefined })] })],
    "an attachment without an id": [
      session("c", { messages: [message("m", { attachments: [attachment] })] }),
    ],
  };
  for (const [name, sessions] of Object.entries(cases)) {
    test(name, (t) => {
      const context = openTestStore(t);
      context.store.replaceWorkflowConversations({ w: { sessions: [session("c")] } });
      const before = dump(context);
      assert.throws(() => context.store.replaceWorkflowConversations({ w: { sessions } }));
      assert.deepEqual(dump(context), before);
      // Saving the earlier state again shows that the store still works after the failure and
      // leaves the same rows.
      context.store.replaceWorkflowConversations({ w: { sessions: [session("c")] } });
      assert.deepEqual(dump(context), before);
    });
  }
});

test("rows that can't be read are left out", (t) => {
  const { store, query } = openTestStore(t);
  const messages = ["a", "b", "c"].map((id) => message(id));
  store.replaceWorkflowConversations({ w: { sessions: [session("c", { messages })] } });
  // The first message is no JSON at all; the second is, but its id is a number.
  query("UPDATE conversation_messages SET message_json = '{' WHERE message_id = 'a'");
  query("UPDATE conversation_messages SET message_json = '{\"id\":1}' WHERE message_id = 'b'");
  // Settings that can't be parsed cost only themselves: the session is still read, without them.
  query("UPDATE conversation_sessions SET title = '', quick_params_json = '[', active = 2");
  const [read] = store.readWorkflowConversations().w!.sessions;
  assert.deepEqual(read, session("c", { title: "", messages: [messages[2]!] }));
});
