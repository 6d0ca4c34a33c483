/*
 * Checks how conversations are loaded from unknown data, prepared for storing, trimmed, titled,
 * moved to another project id, turned into arguments and sorted. Small builders make the sessions,
 * so a test names just the fields that it is about. Where sessions are compared with `equal`, the
 * same object is meant, not an equal copy: the search for changes takes a session that is a new
 * object for one that must be stored again.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { trimWorkflowConversationState } from "@orvanta/shared/conversations";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import {
  buildDefaultConversationArgs,
  compareConversationSessionsByCreatedAtDesc,
  createConversationTitle,
  createConversationTurnMessages,
  createConversationSession,
  ensureWorkflowConversationState,
  findReusableBlankConversationSession,
  isBlankConversationTitle,
  listParamsBesideMessage,
  normalizeWorkflowConversations,
  readCurrentConversationContextKey,
  rebindWorkflowConversations,
  sanitizeStoredConversationSession,
  type ConversationSession,
} from "./index.ts";

/**
 * Counts minutes from the epoch, so a larger number is a later time, and the strings sort in the
 * same order.
 */
const time = (minute: number) => new Date(minute * 60_000).toISOString();

/**
 * The fields are spread last and win over the defaults and the id. Sessions made here begin at the
 * same time unless a test says otherwise.
 */
const session = (id: string, fields: Partial<ConversationSession> = {}): ConversationSession => ({
  ...createConversationSession(time(0)),
  conversationId: id,
  ...fields,
});

/**
 * Takes unknown values, so that malformed sessions can be passed as they might lie in the store.
 * The result is undefined when no session survives, because the workflow itself is then left out.
 */
const load = (...sessions: unknown[]) => normalizeWorkflowConversations({ w: { sessions } }).w;

describe("loading", () => {
  // It passes without items because its content is empty; an answer that has text needs them.
  const message = { id: "m", role: "assistant", content: "", createdAt: time(1) };

  test("what is no conversation is left out", () => {
    // The last two have a workflow, but no list of sessions or no valid one in it. Such a workflow
    // disappears instead of staying with an empty list.
    for (const value of [null, [], { w: { sessions: {} } }, { w: { sessions: [{}] } }]) {
      assert.deepEqual(normalizeWorkflowConversations(value), {});
    }
  });

  const bad = {
    "a message of the system": { ...message, role: "system" },
    "an answer without items": { ...message, content: "text" },
    "an answer with a bad item": { ...message, content: "text", items: [{ title: 4 }] },
  };
  for (const [name, rejected] of Object.entries(bad)) {
    test(`${name} takes its whole conversation with it`, () => {
      // The first message of "a" is valid, so it is the rejected one that costs the conversation.
      // "b" must survive, since damage may not spread to its neighbours.
      const sessions = [session("a", { messages: [message, rejected] as never }), session("b")];
      assert.deepEqual(
        load(...sessions)!.sessions.map(({ conversationId: id }) => id),
        ["b"],
      );
    });
  }

  test("an interrupted answer says so, once", () => {
    const messages = [{ ...message, status: "running", requestId: "req-1" }];
    const once = load(session("a", { messages: messages as never }))!;
    const [answer] = once.sessions[0]!.messages;
    assert.deepEqual([answer!.status, answer!.requestId], ["failed", undefined]);
    assert.deepEqual(
      answer!.items!.map(({ title, content }) => `${title}: ${content}`),
      ["Run failed: The run was interrupted before its final result could be saved."],
    );
    // Loading adds the failure as an item. A second load must find the answer already ended and
    // add no other, or the notice would pile up with each start.
    assert.deepEqual(load(...once.sessions), once);
  });

  test("a turn that the host stored before its first output can be read again", () => {
    const messages = createConversationTurnMessages({ requestId: "req-1", messageText: "Hi" });
    // What the host's store makes of a running message without any text.
    const stored = { ...messages[1], status: "failed", content: "Run interrupted." };
    // Text without items would be rejected, as shown above. The answer of a new turn must
    // therefore carry its items from the start, or this conversation would be lost on the next
    // load.
    assert.equal(
      load(session("a", { messages: [messages[0]!, stored as never] }))!.sessions.length,
      1,
    );
  });

  // Unlike a bad message, these faults cost only the value concerned: the conversation stays, and
  // a default or nothing takes the place of what cannot be used.
  test("counts, files and policies are repaired", () => {
    const loaded = load({
      ...session("a", { title: " ", updatedAt: "never" }),
      contextKey: " p ",
      quickParamValues: { mood: "calm", " ": "x", days: 3 },
      toolPermissionPolicies: { rm: { enabled: "yes", autoApprove: false }, ls: 1 },
      messages: [
        {
          ...message,
          tokenUsage: { totalTokens: 5.9, inputTokens: -1 },
          attachments: [{ id: "f", mimeType: "image/png", storage: "url", url: "x" }, {}],
        },
        { ...message, tokenUsage: { totalTokens: 0, inputTokens: 4 } },
      ],
      queuedInputs: [{ id: "q", args: [1] }, { args: [] }],
    })!;
    const [{ messages, ...rest }] = loaded.sessions as [ConversationSession];
    // No current conversation was passed in. It is derived from the session, under its trimmed
    // context key.
    assert.deepEqual(loaded.activeConversationIds, { p: "a" });
    // The quick values come back as composer values, without the blank name and the number. Of the
    // policies, `rm` loses the "yes" that is no boolean but keeps its other field, and `ls` goes
    // entirely.
    assert.deepEqual(
      [rest.title, rest.updatedAt, rest.composerParamValues, rest.toolPermissionPolicies],
      ["New conversation", time(0), { mood: "calm" }, { rm: { autoApprove: false } }],
    );
    assert.deepEqual(
      rest.queuedInputs?.map(({ args }) => args),
      [["1"]],
    );
    // A total of 5.9 is cut to 5. A total of 0 drops the whole usage, although 4 input tokens were
    // given.
    assert.deepEqual(
      [messages[0]!.tokenUsage?.totalTokens, messages[1]!.tokenUsage],
      [5, undefined],
    );
    // The kind follows from the MIME type, the storage "url" becomes "local", and the empty second
    // attachment is dropped.
    const { kind, storage } = messages[0]!.attachments![0]!;
    assert.deepEqual([kind, storage, messages[0]!.attachments!.length], ["image", "local", 1]);
  });
});

test("the stored form ends what is running; the page's own goes on", () => {
  const messages = createConversationTurnMessages({ requestId: "req-1", messageText: "Hi" });
  const running = session("a", { messages, activeRequestId: "req-1", queuedInputReady: true });
  const stored = sanitizeStoredConversationSession(running);
  assert.deepEqual(
    [stored.activeRequestId, stored.queuedInputReady, stored.messages[1]!.status],
    [undefined, false, "failed"],
  );
  // The stored form is a copy. If it changed the session in place, saving would end a run that the
  // page is still showing.
  assert.equal(running.messages[1]!.status, "running");
});

describe("limits", () => {
  test("the newest sessions stay, with those that are answered, and each context has one current session", () => {
    // Odd indexes belong to the context "odd", even ones to the empty context. A higher index is a
    // later change, so a limit of 500 keeps s10 to s509.
    const sessions = Array.from({ length: 510 }, (_, index) =>
      session(`s${index}`, { updatedAt: time(index), contextKey: index % 2 ? "odd" : "" }),
    );
    const activeConversationIds = { "": "s50", odd: "s3", gone: "s1" };
    const state = { activeConversationId: "s2", activeConversationIds, sessions };
    const trimmed = trimWorkflowConversationState(state);
    assert.equal(trimmed.sessions.length, 500);
    // The current "s2" was trimmed away, so the current one of the empty context takes its place.
    // "s3" is gone too, and "odd" falls back to its newest, s509. No session belongs to "gone", so
    // that entry is dropped.
    assert.equal(trimmed.activeConversationId, "s50");
    assert.deepEqual(trimmed.activeConversationIds, { odd: "s509", "": "s50" });
    assert.equal(trimmed.sessions[0], sessions[509]);
    // The oldest session now has an active request. It is kept beyond the limit, as the 501st and
    // last.
    sessions[0] = { ...sessions[0]!, activeRequestId: "asks" };
    const answered = trimWorkflowConversationState({ sessions }).sessions;
    assert.deepEqual([answered.length, answered.at(-1)], [501, sessions[0]]);
    // Trimming sorts a copy; had it sorted the given array, s509 would stand here.
    assert.equal(sessions[0]!.conversationId, "s0");
  });

  test("the last messages and the first queued inputs stay", () => {
    const numbers = Array.from({ length: 2080 }, (_, id) => ({ id }) as never);
    const [kept] = trimWorkflowConversationState({
      sessions: [session("a", { messages: numbers, queuedInputs: numbers.slice(0, 30) })],
    }).sessions;
    // Of 2080 messages the oldest 80 go, so the first one left has id 80. Of 30 queued inputs 24
    // stay.
    assert.deepEqual([kept!.messages.length, kept!.messages[0]!.id], [2000, 80]);
    assert.equal(kept!.queuedInputs!.length, 24);
  });
});

test("titles", () => {
  // One character over the limit of 36: it is cut to 35 and gets three dots, while the 36
  // characters tested below stay whole.
  const long = "x".repeat(37);
  assert.equal(createConversationTitle("  a\n  b "), "a b");
  assert.equal(createConversationTitle(long), `${long.slice(0, 35)}...`);
  assert.equal(createConversationTitle(long.slice(1)), long.slice(1));
  for (const title of [undefined, " ", " NEW conversation ", "新对话"]) {
    assert.equal(isBlankConversationTitle(title), true);
  }
  // The whole title must match the default one, not just its beginning.
  assert.equal(isBlankConversationTitle("New conversations"), false);
});

test("only the developer assistant has a conversation for each target", () => {
  const localProjects = [{ id: "a", origin: "builtin", builtinId: "developer-assistant" } as const];
  const assistantTarget = { kind: "folder", folderId: "f" } as const;
  const read = (selectedWorkflow: string) =>
    readCurrentConversationContextKey({ selectedWorkflow, localProjects, assistantTarget });
  // "b" is not among the projects, so the target is ignored and the key is empty.
  assert.deepEqual([read("a"), read("b")], ["folder:f", ""]);
});

test("a context gets its conversation once, and a blank one is used again", () => {
  // The only session has the empty context, so one is created for "t" and placed behind it. The
  // second call, with the key already trimmed, must find that one.
  const first = ensureWorkflowConversationState({ w: { sessions: [session("a")] } }, "w", " t ");
  const again = ensureWorkflowConversationState(first.conversations, "w", "t");
  assert.equal(again.session, first.session);
  assert.equal(first.workflowState.sessions[1], first.session);
  assert.deepEqual(first.workflowState.activeConversationIds, { t: first.session.conversationId });

  const busy = session("b", { activeRunId: "r" });
  const named = session("n", { title: "Plans" });
  const blank = session("c");
  // None of the three has messages. "b" is passed over for its run and "n" for its title.
  assert.equal(findReusableBlankConversationSession([busy, named, blank]), blank);
});

test("a project that takes a new id takes its conversations and files along", () => {
  // The last argument is valid JSON with a space in it. It must come out with that space, so an
  // argument that names no file may not be parsed and written anew.
  const args = ["--files", '[{"id":"f","workflowId":"old"}]', "{ }"];
  const queuedInputs = [{ id: "q", args, messageText: "", createdAt: "", updatedAt: "" }];
  // Both ids have conversations already, so the move has to merge them instead of replacing one
  // list by the other.
  const conversations = {
    old: { activeConversationId: "a", sessions: [session("a", { queuedInputs })] },
    new: { activeConversationId: "b", sessions: [session("b", { updatedAt: time(1) })] },
  };
  // The assistant keeps its own id; what moves is the context key of its conversations about the
  // old project.
  const assistant = {
    activeConversationIds: { old: "c", other: "d" },
    sessions: [session("c", { contextKey: "old" }), session("d", { contextKey: "other" })],
  };
  const { assistant: about, ...moved } = rebindWorkflowConversations(
    { ...conversations, assistant },
    "old",
    "new",
  );
  assert.deepEqual(about!.activeConversationIds, { other: "d", new: "c" });
  assert.deepEqual(
    about!.sessions.map(({ contextKey }) => contextKey),
    ["new", "other"],
  );
  assert.deepEqual(Object.keys(moved), ["new"]);
  assert.equal(moved.new!.activeConversationId, "a");
  assert.deepEqual(moved.new!.sessions[1]!.queuedInputs![0]!.args, [
    "--files",
    '[{"id":"f","workflowId":"new"}]',
    "{ }",
  ]);
  // A session that the move does not touch stays the same object, so it does not count as changed.
  assert.equal(moved.new!.sessions[0], conversations.new.sessions[0]);
});

test("a default input is sent as its message, its pictures, its other files, and the choices beside it", () => {
  const file = (name: string, mimeType: string) =>
    ({
      id: name,
      name,
      mimeType,
      size: 1,
      kind: "file",
      storage: "local",
      createdAt: time(0),
    }) as const;
  // Both are of the kind "file", and the text is attached first. What separates pictures from
  // files is the MIME type.
  const [picture, text] = [file("a.png", "image/png"), file("b.txt", "text/plain")];
  const args = buildDefaultConversationArgs({
    message: "\n  Look at\n this ",
    attachments: [text, picture],
    params: [
      { name: "mode", flag: "--mode" },
      { name: "loud", flag: "--loud", type: "boolean", defaultValue: "true" },
      { name: "without a flag" },
      { name: "question", type: "positional" },
    ],
    values: { mode: " fast ", loud: "false", "without a flag": "x" },
  });
  const [pictures, files] = [[picture], [text]].map((list) => JSON.stringify(list));
  // The message loses its first line break and the space at its end, but keeps the indentation. It
  // comes first for the positional parameter, then under its flag. A parameter without a flag is
  // not sent, and a boolean is sent with its value, even "false".
  assert.deepEqual(args, [
    "  Look at\n this",
    ...["--message", "  Look at\n this", "--images", pictures, "--files", files],
    ...["--mode", "fast", "--loud", "false"],
  ]);
});

test("a project's own question gets the message as well, and what else it asks stands beside it", () => {
  const city = { name: "city", flag: "--city" };
  const files = { name: "files", flag: "--files", type: "file" } as const;
  const place = { name: "place", flag: "place", type: "positional" } as const;
  const query = { name: "query", flag: "--query" };
  // The message is always "Hi" and each choice "Rome", so the arguments show which parameter took
  // which. A flag `--message` comes before `--query`, and that before a positional one. A query
  // that is auxiliary or a file does not take the message and becomes a choice.
  const cases: [params: WorkflowParamDefinition[], beside: string[], args: string[]][] = [
    [
      [place, city, query, files],
      ["place", "city"],
      ["Rome", "--message", "Hi", "--city", "Rome", "--query", "Hi"],
    ],
    [
      [
        { ...place, flag: "--message" },
        { ...place, name: "via" },
      ],
      ["via"],
      ["Hi", "Rome", "--message", "Hi"],
    ],
    [[city, place], ["city"], ["Hi", "--message", "Hi", "--city", "Rome"]],
    [[{ ...query, panel: "auxiliary" }], ["query"], ["--message", "Hi", "--query", "Rome"]],
    [[{ ...query, type: "file" }], ["query"], ["--message", "Hi", "--query", "Rome"]],
    [
      [{ name: "text", flag: "--message" }, query],
      ["query"],
      ["--message", "Hi", "--query", "Rome"],
    ],
  ];
  for (const [params, beside, args] of cases) {
    const choices = listParamsBesideMessage(params);
    // The choices come back marked as auxiliary, even where the definition names no panel.
    assert.deepEqual(
      choices.map(({ name, panel }) => [name, panel]),
      beside.map((name) => [name, "auxiliary"]),
    );
    const values = Object.fromEntries(beside.map((name) => [name, "Rome"]));
    const input = { message: " Hi ", attachments: [], params, values };
    assert.deepEqual(buildDefaultConversationArgs(input), args);
  }
});

test("conversations are listed by their beginning, then by their last change", () => {
  const list = [
    session("b", { updatedAt: time(1) }),
    session("a", { updatedAt: time(1) }),
    session("changed", { updatedAt: time(2) }),
    session("newest", { createdAt: time(1) }),
  ];
  // "newest" began last, and "changed" has the latest change among the rest. "a" and "b" tie on
  // both times; a stable sort would leave "b" first, so the id must decide.
  const sorted = list.sort(compareConversationSessionsByCreatedAtDesc);
  assert.deepEqual(
    sorted.map(({ conversationId }) => conversationId),
    ["newest", "changed", "a", "b"],
  );
});
