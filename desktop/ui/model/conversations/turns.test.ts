/*
 * Follows conversation turns from submission to their end, through the same state functions that
 * live events and final reports use. Small helpers build a session with one request in flight,
 * feed it events in order and read back its last message. State is passed from call to call, so a
 * test can branch from one live state into several endings. The cases turn on which request owns
 * the session's active marks, and on what an answer keeps when events, a report, a failure or a
 * reload reach it. Input queues are tested last, on a session without a run.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import type { RuntimeEvent } from "../output/index.ts";
import {
  appendConversationMessages,
  applyRuntimeEventToConversations,
  createConversationQueuedInput,
  createConversationSession,
  createConversationTurnMessages,
  dequeueConversationInput,
  enqueueConversationInput,
  failConversationRun,
  findActiveConversationRequestId,
  hasRoomForQueuedInput,
  isConversationRequestActive,
  reorderConversationQueuedInputs,
  resumeConversationAnswer,
  sanitizeStoredConversationSession,
  syncCompletedConversationRun,
  syncWaitingConversationRun,
  type ConversationSession,
  type WorkflowConversations,
} from "./index.ts";

const TIME = "2026-01-01T00:00:00.000Z";
const requestId = "req-1";
const turn = { workflowId: "w", conversationId: "c", requestId };

/**
 * The given fields override those of a fresh session before the two messages are appended, so a
 * test can set a title or earlier messages. The active request is set last, since events are
 * applied on behalf of a request in flight.
 */
function begin(fields: Partial<ConversationSession> = {}): WorkflowConversations {
  const session = { ...createConversationSession(TIME), conversationId: "c", ...fields };
  const messages = createConversationTurnMessages({ requestId, messageText: " Hello  there " });
  const asked = appendConversationMessages(session, messages);
  return { w: { sessions: [{ ...asked, activeRequestId: requestId }] } };
}

/**
 * The cast lets a test give only the fields that matter to it. All events belong to run "r" unless
 * the fields say otherwise.
 */
const event = (type: RuntimeEvent["type"], fields: object) =>
  ({ type, runId: "r", workflowName: "w", nodeName: "output", ...fields }) as RuntimeEvent;

/**
 * Events are applied one after another on behalf of the same turn, each to the state that the one
 * before it returned.
 */
const apply = (conversations: WorkflowConversations, ...events: RuntimeEvent[]) =>
  events.reduce(
    (state, next) => applyRuntimeEventToConversations(state, next, turn),
    conversations,
  );

/**
 * Looks only at the first session and its last message, so the conversation under test has to come
 * first and end with an answer. The item list exists even before any output, because a turn begins
 * with an empty one.
 */
const read = (conversations: WorkflowConversations) => {
  const session = conversations.w!.sessions[0]!;
  const answer = session.messages.at(-1)!;
  return { session, answer, contents: answer.items!.map(({ content }) => content) };
};

/**
 * Ends the request successfully with an empty report. The fields are spread last, so a test can
 * replace any of this, the status included.
 */
const complete = (conversations: WorkflowConversations, fields: object = {}) =>
  syncCompletedConversationRun({
    conversations,
    workflowId: "w",
    requestedConversationId: "c",
    requestId,
    items: [],
    status: "success",
    updatedAt: TIME,
    ...fields,
  });

/**
 * Each execution id stands for one finished step; the output is either plain text or an object
 * with items of its own.
 */
const says = (executionId: string, output: unknown) =>
  event("node_finished", { executionId, status: "success", kind: "node", output });
const item = (id: string, content: string) => ({ id, title: id, content });

describe("a turn", () => {
  test("its answer is read once, whatever ids the report gives", () => {
    const live = apply(
      begin(),
      event("workflow_started", { startedAt: TIME }),
      says("1", "Let me see."),
      says("2", { items: [item("card", "…")] }),
      says("3", "It is broken."),
    );
    // The two texts come back under ids that the live events never used, while the card keeps its
    // id and has new content. Three items must result, not five, with "…" replaced by "done".
    const items = [
      item("output-item-x-1", "Let me see."),
      item("card", "done"),
      item("output-item-x-2", "It is broken."),
    ];
    const { session, answer } = read(complete(live, { items, runId: "r", conversationTitle: "T" }));
    assert.deepEqual(answer.items, items);
    assert.deepEqual([answer.status, answer.runId, session.title], ["success", "r", "T"]);
    // The request owned the active mark, so finishing it releases both marks. No other message is
    // open that could take them over.
    assert.deepEqual([session.activeRequestId, session.activeRunId], [undefined, undefined]);
  });

  test("without a report, what it has said stays", () => {
    const live = apply(begin(), says("1", "Half"));
    assert.deepEqual(read(complete(live)).contents, ["Half"]);
    // Unlike the repeated texts above, "no" was not said live, so it is added after "Half" instead
    // of replacing it.
    const failed = complete(live, { items: [item("output-item-f", "no")], status: "failed" });
    assert.deepEqual(read(failed).contents, ["Half", "no"]);
  });

  test("the next page goes on with an answer, unless the user has stopped it", () => {
    const live = apply(begin(), says("1", "One."));
    const stopped = failConversationRun({
      conversations: live,
      ...turn,
      message: "user_cancelled",
      status: "aborted",
      updatedAt: TIME,
    });
    // A run that was stopped may take a moment to end.
    const { answer: message } = read(live);
    // Passes the session through the sanitizer for stored sessions, as a reload would, then offers
    // it the running message. Both calls offer the same message, so the stored session alone
    // decides whether the answer goes on.
    const resume = (before: WorkflowConversations) => {
      const conversations = {
        w: { sessions: [sanitizeStoredConversationSession(before.w!.sessions[0]!)] },
      };
      const { session, answer } = read(
        resumeConversationAnswer({ conversations, ...turn, message }),
      );
      return [session.activeRequestId, session.queuedInputReady, answer.status];
    };
    assert.deepEqual(resume(live), [requestId, true, "running"]);
    // An ended message keeps its request id in the store, and resuming returns such a session
    // unchanged: no request becomes active and the queue isn't released.
    assert.deepEqual(resume(stopped), [undefined, false, "failed"]);
  });

  test("a failure closes the answer, and nothing comes after it", () => {
    const abort = event("workflow_aborted", { reason: "user_cancelled" });
    const failed = apply(begin(), says("1", "Half"), abort);
    const { session, answer, contents } = read(failed);
    assert.deepEqual(contents, ["Half", "Run cancelled."]);
    assert.deepEqual([answer.status, session.activeRequestId], ["failed", undefined]);
    // Strict equality compares the object itself here: once the request is no longer active, later
    // events must return the very same state, not an equal copy.
    assert.equal(apply(failed, says("2", "late"), abort), failed);
    const conversations = failed;
    const again = { ...turn, message: "user_cancelled", status: "aborted", updatedAt: TIME };
    // Failing the run directly doesn't pass through the events, so the closed answer itself has to
    // refuse a second "Run cancelled."
    assert.deepEqual(read(failConversationRun({ conversations, ...again })).contents, contents);
  });

  test("a question stays with its answers, whether a tool may be called doesn't", () => {
    // Each parameter shows another way to write a value: "class" has no label and falls back to
    // its name, its value "1" is told as "First", a true boolean becomes a tick, a file is told by
    // its name, and "remark" has no value and is left out.
    const params = [
      { name: "day", label: "Day", type: "string" },
      { name: "class", type: "string", options: [{ value: "1", label: "First" }] },
      { name: "window", label: "By the window?", type: "boolean" },
      { name: "ticket", type: "file" },
      { name: "remark", type: "string" },
    ];
    const values = { day: "Köln", class: "1", window: true, ticket: '[{"id":"1","name":"a.pdf"}]' };
    const request = { requestId: "q", title: "When?", description: "A day will do.", params };
    const answer = (fields: object) =>
      event("user_input_resolved", { requestId: "q", values, ...fields });
    const approval = { ...request, metadata: { type: "tool-approval" } };
    // The first event carries a tool approval and the second no request at all; neither may leave
    // an item in the answer.
    const unasked = apply(begin(), answer({ request: approval }), answer({}));
    assert.deepEqual(read(unasked).contents, []);
    // The report has no items, so this also shows that the question survives the end of the run.
    const { answer: message, contents } = read(complete(apply(begin(), answer({ request }))));
    assert.equal(message.items![0]!.title, "When?");
    assert.deepEqual(contents, [
      "A day will do.\nDay: Köln\nclass: First\nBy the window? ✓\nticket: a.pdf",
    ]);
  });

  test("a run marks its own answer as running, and none of those before it", () => {
    const [answered] = complete(begin(), { runId: "r0" }).w!.sessions;
    const next = { ...turn, requestId: "req-2" };
    const asked = appendConversationMessages(
      answered!,
      createConversationTurnMessages({ ...next, messageText: "?" }),
    );
    const sessions = [{ ...asked, activeRequestId: "req-2" }];
    const started = event("workflow_started", { startedAt: TIME });
    const { session } = read(applyRuntimeEventToConversations({ w: { sessions } }, started, next));
    // The first question has no run id because completing touches only the assistant message.
    // Starting "r" marks both messages of "req-2" with the run, but only the answer becomes
    // running; the question stays "success".
    assert.deepEqual(
      session.messages.map(({ status, runId }) => [status, runId]),
      [
        ["success", undefined],
        ["success", "r0"],
        ["success", "r"],
        ["running", "r"],
      ],
    );
  });

  test("an older request leaves the marks of a newer one alone", () => {
    const conversations = begin();
    // Stands for a newer request that took over the conversation while "req-1" was still
    // unfinished.
    conversations.w!.sessions[0]!.activeRequestId = "req-2";
    conversations.w!.sessions[0]!.activeRunId = "r2";
    for (const done of [
      complete(conversations),
      failConversationRun({ conversations, ...turn, message: "", updatedAt: TIME }),
    ]) {
      const { session, answer } = read(done);
      // The older answer is still closed; only the session's marks are left to their owner.
      assert.notEqual(answer.status, "running");
      assert.deepEqual([session.activeRequestId, session.activeRunId], ["req-2", "r2"]);
    }
  });

  test("a run that waits keeps its answer open, under the id that its report names", () => {
    const conversations = { w: { ...begin().w!, activeConversationId: "c" } };
    // No request id is given, so the messages aren't marked: the answer has no run id, while the
    // session learns "r" and keeps its active request. The id "c2" is free, so the session takes
    // it and stays the current one.
    const waiting = syncWaitingConversationRun({
      conversations,
      workflowId: "w",
      requestedConversationId: "c",
      resolvedConversationId: "c2",
      runId: "r",
      updatedAt: TIME,
    });
    const { session, answer } = read(waiting);
    assert.deepEqual([session.conversationId, waiting.w!.activeConversationId], ["c2", "c2"]);
    assert.deepEqual(
      [answer.status, answer.runId, session.activeRunId],
      ["running", undefined, "r"],
    );
    assert.equal(findActiveConversationRequestId(waiting, "w", "c2", "r"), requestId);
    assert.equal(isConversationRequestActive(waiting, "w", "c2", "req-9"), false);
    // A conversation that isn't there counts as active, unlike a known one whose active request is
    // another.
    assert.equal(isConversationRequestActive({}, "none", "none"), true);
  });

  test("a report can't give a conversation the id of another one", () => {
    const other = { ...createConversationSession(TIME), conversationId: "other" };
    const sessions = [...begin().w!.sessions, other];
    // "other" is already taken by the second session, so the first keeps "c" although the report
    // names it differently.
    const done = complete({ w: { sessions } }, { resolvedConversationId: "other" });
    assert.deepEqual(
      done.w!.sessions.map(({ conversationId }) => conversationId),
      ["c", "other"],
    );
  });

  test("the first words name the conversation, then the workflow may, unless the user has", () => {
    const rename = event("conversation_title_updated", { title: " Duck ", updatedAt: TIME });
    assert.equal(read(begin()).session.title, "Hello there");
    assert.equal(read(begin({ title: "Mine" })).session.title, "Mine");
    // A submission without text leaves the default title in place, so the next one with words
    // still names the conversation.
    const picture = createConversationTurnMessages({ requestId, messageText: "" });
    assert.equal(read(begin({ messages: picture })).session.title, "Hello there");
    assert.equal(read(apply(begin(), rename)).session.title, "Duck");
    // The lock has to hold on both paths, the title event during the run and the title in the
    // final report.
    const locked = begin({ title: "Mine", titleLocked: true });
    assert.equal(
      read(complete(apply(locked, rename), { conversationTitle: "T" })).session.title,
      "Mine",
    );
  });
});

test("inputs wait in the order that the user gives them", () => {
  const queue = (session: ConversationSession) => session.queuedInputs!.map(({ args }) => args[0]);
  let session = createConversationSession(TIME);
  for (const name of ["a", "b", "c"]) {
    const input = createConversationQueuedInput({ args: [name], messageText: name, now: TIME });
    session = enqueueConversationInput(session, input);
  }
  const [a, , c] = session.queuedInputs!.map(({ id }) => id);
  // The unknown id is skipped, and "b", which the new order doesn't mention, follows the ones that
  // it does.
  assert.deepEqual(queue(reorderConversationQueuedInputs(session, [c!, "gone", a!])), [
    "c",
    "a",
    "b",
  ]);
  const taken = dequeueConversationInput(session, a!);
  assert.deepEqual([taken.queuedInput?.messageText, queue(taken.session)], ["a", ["b", "c"]]);
  // With nothing to take out, the same session object comes back, so the caller sees no change.
  assert.equal(dequeueConversationInput(session, "gone").session, session);

  const [input] = session.queuedInputs!;
  // One input repeated 24 times is enough, as only the length of the queue counts: three waiting
  // leave room, 24 don't.
  const full = { ...session, queuedInputs: Array.from({ length: 24 }, () => input!) };
  assert.deepEqual([session, full].map(hasRoomForQueuedInput), [true, false]);
});
