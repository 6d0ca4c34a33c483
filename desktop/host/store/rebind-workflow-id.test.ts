/*
 * Checks that what is stored under one workflow id moves to another: first the file references in
 * a single JSON value, then whole stores, and last a project whose id changes while a writer still
 * uses the old one. For whole stores, fill writes one of each kind under a name, the id is
 * rebound, and contents reads back what can be compared by name. Files, schedule fires and pending
 * cleanup aren't part of contents, so the tests ask for them separately.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import {
  configureLocalProjects,
  getCurrentProjectId,
  importLocalProjectFolder,
  rebindLocalProjectId,
} from "../local-projects/index.ts";
import { createTestHome, workflowFiles } from "../local-projects/home.testing.ts";
import { createMigrationFileCleanupCoordinator } from "./index.ts";
import { rebindManagedFileWorkflowIdsInJson } from "./rebind-json.ts";
import { fileReference, NOON, openTestStore, type TestStore } from "./store.testing.ts";
import type { LocalRunReport } from "./types.ts";

/**
 * 2,500 characters of plain text, which must come back uncut beside a file reference that moves.
 */
const LONG = "long ".repeat(500);

describe("moving the file references of a JSON value", () => {
  const file = (workflowId: string, fields = {}) => ({
    ...fileReference("a"),
    workflowId,
    ...fields,
  });
  // Parsing and writing this anew would give {"n":1}, because the later member wins, and the large
  // number couldn't be held exactly either. The text thus shows whether it was only stripped of
  // blanks.
  const big = '{"n":12345678901234567890,"n":1}';
  const cases: Record<string, [value: unknown, expected: unknown]> = {
    "changes those of the old workflow": [
      [file("old"), file("other")],
      [file("new"), file("other")],
    ],
    "leaves files of the server alone": [
      { id: "x", storage: "server", workflowId: "old" },
      { id: "x", storage: "server", workflowId: "old" },
    ],
    "changes them in texts, which lose their blanks": [
      ` [ ${JSON.stringify(file("old"))} ] `,
      JSON.stringify([file("new")]),
    ],
    "changes them in texts inside texts": [
      JSON.stringify({ a: JSON.stringify([file("old")]) }),
      JSON.stringify({ a: JSON.stringify([file("new")]) }),
    ],
    "keeps what JavaScript can't hold in other texts": [` ${big.replaceAll(",", " ,\n")}`, big],
    "keeps blanks inside strings": [
      '{ "a b" : "\\" c \\\\" , "d" : [ ] }',
      '{"a b":"\\" c \\\\","d":[]}',
    ],
    "leaves other texts as they are": ["[ no json ]", "[ no json ]"],
    'keeps members called "__proto__"': [
      JSON.parse(`{"__proto__":{"a":1},"b":${JSON.stringify(file("old"))}}`),
      JSON.parse(`{"__proto__":{"a":1},"b":${JSON.stringify(file("new"))}}`),
    ],
  };
  for (const [name, [value, expected]] of Object.entries(cases)) {
    test(name, () => {
      const moved = rebindManagedFileWorkflowIdsInJson(value as never, "old", "new");
      // Comparing the JSON texts makes the order of members count, and also an own member called
      // "__proto__".
      assert.equal(JSON.stringify(moved), JSON.stringify(expected));
    });
  }

  test("answers a value without such files itself", () => {
    const value = { a: [{ b: "{}" }, file("other")] };
    // The strict equal compares objects by identity, so a copy with the same contents would fail.
    // The text "{}" is looked into as well, but comes out the same.
    assert.equal(rebindManagedFileWorkflowIdsInJson(value as never, "old", "new"), value);
  });
});

/** One of everything, told apart by its name. */
function fill({ store }: TestStore, workflowId: string, name: string) {
  const times = { createdAt: NOON, updatedAt: NOON };
  const file = { ...fileReference(name), workflowId };
  // Replacing the conversations replaces those of all workflows, so the others are read first and
  // passed along.
  const { workflowConversations } = store.readSnapshot();
  const message = {
    id: name,
    role: "user" as const,
    content: "",
    status: "success" as const,
    ...times,
  };
  const session = {
    conversationId: name,
    contextKey: "",
    title: name,
    titleLocked: false,
    ...times,
  };
  store.replaceWorkflowConversations({
    ...workflowConversations,
    [workflowId]: { sessions: [{ ...session, messages: [{ ...message, attachments: [file] }] }] },
  });
  // The file is stored in four places: as an attachment, inside a JSON text in the run's
  // arguments, and in the report's nodes and outputs.
  const output = { file, text: LONG };
  const report = { nodes: [{ output }], outputs: [{ output }] } as unknown as LocalRunReport;
  store.upsertLocalRunRecord(workflowId, { runId: name, args: [JSON.stringify([file])], report });
  store.createKanbanConfiguration(workflowId, name, {});
  store.createWorkflowSchedule({
    id: name,
    workflowId,
    name,
    enabled: false,
    resolvedTarget: "dev",
    entrypointId: "main",
    timezone: "UTC",
    trigger: { kind: "cron", expression: "0 9 * * *" },
    paramValues: {},
    createdByUserId: "local-user",
    ...times,
  });
  store.createImmediateWorkflowScheduleFire(workflowId, name);
  // Each fill raises the revision by one, so an id filled once reads "local-1".
  store.incrementWorkflowKVRevision(workflowId);
  return file;
}

function contents({ store }: TestStore, workflowId: string) {
  return {
    sessions:
      store.readWorkflowConversations()[workflowId]?.sessions.map(({ title }) => title) ?? [],
    runs: store.listLocalRunRecords(workflowId).map((run) => run.runId),
    boards: store.readKanbanConfigurations(workflowId).configurations.map(({ name }) => name),
    schedules: store.listWorkflowSchedules(workflowId).map(({ name }) => name),
    revision: store.readWorkflowKVRevision(workflowId),
  };
}

/**
 * What contents gives for an id without any rows; an absent revision reads as "local-0".
 */
const NOTHING = { sessions: [], runs: [], boards: [], schedules: [], revision: "local-0" };

test("everything moves to an id that is free, the ids of its files included", (t) => {
  const context = openTestStore(t);
  const { store, query } = context;
  const file = fill(context, "old", "a");
  const before = contents(context, "old");
  // The blanks around the old id are trimmed before the move.
  store.rebindWorkflowId(" old ", "new");

  assert.deepEqual([contents(context, "old"), contents(context, "new")], [NOTHING, before]);
  const moved = { ...file, workflowId: "new" };
  const [session] = store.readWorkflowConversations().new!.sessions;
  assert.deepEqual(session!.messages[0]!.attachments, [moved]);
  const { args, report } = store.getLocalRunRecord("new", "a")!;
  assert.deepEqual(args, [JSON.stringify([moved])]);
  assert.deepEqual(report!.nodes[0]!.output, { file: moved, text: LONG });
  assert.equal(store.getWorkflowFile(file.id)!.metadata.workflowId, "new");
  assert.equal(store.listActiveWorkflowScheduleFires()[0]!.workflowId, "new");
  assert.deepEqual(query("SELECT DISTINCT workflow_id FROM file_refs"), [{ workflow_id: "new" }]);
  // The references moved along with the file, so nothing is queued for removal.
  assert.deepEqual(store.listPendingMigrationFileCleanup(), []);
});

test("the developer assistant finds the project again that it worked on", (t) => {
  const { store } = openTestStore(t);
  const run = (projectId: string) => {
    const target = { kind: "project", projectId } as const;
    // The project is named in two places of a run, and both have to follow the move.
    return { assistantTarget: target, assistantTargetProjectId: projectId };
  };
  store.upsertLocalRunRecord("assistant", { runId: "a", args: ["old"], external: run("old") });
  // The argument "old" lets this run pass the quick text search of the update, but its targets
  // name another project, so it must stay as it is.
  store.upsertLocalRunRecord("assistant", { runId: "b", args: ["old"], external: run("other") });
  // The session is stored under the workflow "assistant"; only its context key names the project.
  const conversation = { conversationId: "c", contextKey: "old", title: "", titleLocked: false };
  const times = { createdAt: NOON, updatedAt: NOON };
  store.replaceWorkflowConversations({
    assistant: { sessions: [{ ...conversation, ...times, messages: [] }] },
  });
  store.rebindWorkflowId("old", "new");
  assert.equal(store.readWorkflowConversations().assistant!.sessions[0]!.contextKey, "new");
  const read = (runId: string) => {
    const { args, external } = store.getLocalRunRecord("assistant", runId)!;
    return { args, external };
  };
  assert.deepEqual(read("a"), { args: ["old"], external: run("new") });
  assert.deepEqual(read("b"), { args: ["old"], external: run("other") });
});

test("what moves replaces what is there, and schedules join", (t) => {
  const context = openTestStore(t);
  const { store } = context;
  const replaced = fill(context, "new", "b");
  fill(context, "old", "a");
  // The new id is now at revision 2 and the old one at 1. The higher one is kept, so the result
  // below is "local-2" and doesn't fall back.
  store.incrementWorkflowKVRevision("new");
  store.rebindWorkflowId("old", "new");
  assert.deepEqual(contents(context, "new"), {
    sessions: ["a"],
    runs: ["a"],
    boards: ["a"],
    schedules: ["a", "b"],
    revision: "local-2",
  });
  // File "b" belonged to the message and the run that were replaced, so it is queued. File "a" has
  // moved and is still referred to.
  assert.deepEqual(
    store.listPendingMigrationFileCleanup("retention").map((file) => file.id),
    [replaced.id],
  );
});

test("an id without anything takes nothing away", (t) => {
  const context = openTestStore(t);
  fill(context, "new", "a");
  const before = contents(context, "new");
  // Nothing is stored under "old", so no kind of thing under "new" is discarded to make room.
  context.store.rebindWorkflowId("old", "new");
  // After trimming both ids are equal, and the call returns before it opens a transaction.
  context.store.rebindWorkflowId("new", " new ");
  assert.deepEqual(contents(context, "new"), before);
  assert.throws(() => context.store.rebindWorkflowId(" ", "new"), {
    message: "Workflow ids must not be empty when rebinding local app state.",
  });
});

test("a move that fails half-way leaves both ids as they were", (t) => {
  const context = openTestStore(t);
  fill(context, "old", "a");
  fill(context, "new", "b");
  const before = [contents(context, "old"), contents(context, "new")];
  // Schedules are updated near the end, after the replaced rows are discarded and the sessions,
  // runs and boards have moved. ABORT undoes only the failing statement, so the rest depends on
  // the rollback of the transaction.
  context.query(`CREATE TRIGGER refuse BEFORE UPDATE ON workflow_schedules
    BEGIN SELECT raise(ABORT, 'refused'); END`);
  assert.throws(() => context.store.rebindWorkflowId("old", "new"), /refused/);
  assert.deepEqual([contents(context, "old"), contents(context, "new")], before);
});

test("whoever has begun under a project's old id goes on under its new one", async (t) => {
  const home = await createTestHome({ after: (remove) => t.after(remove) });
  const imported = await importLocalProjectFolder(await home.write("mine", workflowFiles()));
  const oldId = imported.project.id;
  const newId = "00000000-0000-4000-8000-000000000001";

  // This store is given getCurrentProjectId, so calls that still name the old id reach the
  // project's present one.
  const stale = openTestStore(t, undefined, getCurrentProjectId);
  const { store } = stale;
  const { withReferenceWrite } = createMigrationFileCleanupCoordinator({ store, removeFile() {} });
  fill(stale, oldId, "a");
  const file = { ...fileReference("chosen"), workflowId: oldId };
  const assistantTarget = { kind: "project", projectId: oldId } as const;
  const conversation = { title: "", titleLocked: false, createdAt: NOON, updatedAt: NOON };
  const about = { ...conversation, conversationId: "c", contextKey: oldId, messages: [] };
  // What a writer that knows only the old id does after the move: each call below names oldId.
  const write = () => {
    fill(stale, oldId, "b");
    // No message or run refers to this file, which is why it is listed as unreferenced at the end.
    store.upsertWorkflowFile({ metadata: file, storagePath: "chosen" });
    store.upsertLocalRunRecord("assistant", { runId: "r", external: { assistantTarget } });
    store.saveConversationChanges("assistant", {
      sessions: [about],
      runningMessageIds: [],
      removedConversationIds: [],
      activeConversationIds: { [oldId]: "c" },
    });
  };
  let written: Promise<void> | undefined;
  configureLocalProjects({
    ...home.settings,
    storedProjects: {
      assertIdle() {},
      holdWrites: (change) =>
        withReferenceWrite(() =>
          change(async (...ids) => {
            // The write is requested just before the move but not awaited here, so that the move
            // can finish first. It is awaited after rebindLocalProjectId has returned.
            written = withReferenceWrite(write);
            store.rebindWorkflowId(...ids);
          }),
        ),
    },
  });
  await rebindLocalProjectId(oldId, newId);
  await written;

  // A second store on the same database without the id lookup shows under which id the rows really
  // stand.
  const plain = openTestStore(t, stale.databasePath);
  const { sessions, ...others } = contents(plain, newId);
  assert.deepEqual(contents(plain, oldId), NOTHING);
  assert.deepEqual(sessions, ["a", "b"]);
  // The revision was raised once before the move and once by the late write, which gives
  // "local-2".
  assert.deepEqual(others, {
    runs: ["b", "a"],
    boards: ["a", "b"],
    schedules: ["a", "b"],
    revision: "local-2",
  });
  // Sessions are left out of this comparison: contents picks them by key from the record of all
  // workflows, while it asks the store for the others by id.
  assert.partialDeepStrictEqual(contents(stale, oldId), others);
  assert.deepEqual(store.listUnreferencedWorkflowFiles({ workflowId: oldId }), [
    { ...file, workflowId: newId },
  ]);
  const { external } = plain.store.getLocalRunRecord("assistant", "r")!;
  assert.deepEqual(external!.assistantTarget, { ...assistantTarget, projectId: newId });
  const { assistant } = plain.store.readWorkflowConversations();
  // The keys of the active conversations are project ids too, so the late write's old key must
  // have become the new one.
  assert.deepEqual(assistant!.activeConversationIds, { [newId]: "c" });
});
