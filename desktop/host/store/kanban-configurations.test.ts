/*
 * Drives the board configurations through the whole store and checks the state that the operations
 * give back. Each test opens its own store with a board "w" of three configurations, the last of
 * them active, and takes their ids in creation order. The clock test also changes rows by SQL, and
 * the file test asks which files have become due for cleanup. The refusals come from a table, and
 * each must leave the stored state as it was.
 */
import assert from "node:assert/strict";
import { describe, test, type TestContext } from "node:test";
import { fileReference, openTestStore } from "./store.testing.ts";
import type { KanbanConfigurationState } from "./types.ts";

const names = (state: KanbanConfigurationState) => state.configurations.map(({ name }) => name);
const activeName = (state: KanbanConfigurationState) =>
  state.configurations.find(({ id }) => id === state.activeConfigurationId)?.name;

/**
 * The first configuration comes from the defaults and the other two are created by name. Creating
 * activates, so "C" is the active one when a test begins.
 */
function openWithThree(t: TestContext) {
  const context = openTestStore(t);
  let state = context.store.ensureKanbanConfigurations("w", { tone: "dry" });
  // The spaces are there to be trimmed: the tests expect the name "B".
  state = context.store.createKanbanConfiguration("w", " B ", {});
  // The number value and the blank key have to be dropped, which leaves `{ tone: "wet" }`. The
  // cast gets them past the parameter's type.
  state = context.store.createKanbanConfiguration("w", "C", {
    1: 2,
    " ": "x",
    tone: "wet",
  } as never);
  const [first, second, third] = state.configurations.map(({ id }) => id) as [
    string,
    string,
    string,
  ];
  return { ...context, state, first, second, third };
}

test("the first configuration is made once, and later ones follow it", (t) => {
  const { store, state } = openWithThree(t);
  assert.deepEqual(names(state), ["默认配置", "B", "C"]);
  assert.equal(activeName(state), "C");
  assert.deepEqual(state.configurations[2]!.values, { tone: "wet" });
  // Other defaults change nothing on a board that has configurations, not even a time of change.
  assert.deepEqual(store.ensureKanbanConfigurations("w", { other: "defaults" }), state);
  // Strict equality also checks that `activeConfigurationId` is absent, not merely undefined.
  assert.deepEqual(store.readKanbanConfigurations("other"), { configurations: [] });
});

test("the order is that of creation, also after the clock has gone back", (t) => {
  const { store, query } = openWithThree(t);
  // With "C" far in the future, the clock is behind the newest configuration, as if it had been
  // set back.
  query(
    "UPDATE kanban_configurations SET created_at = '2999-01-01T00:00:00.000Z' WHERE name = 'C'",
  );
  const { configurations } = store.createKanbanConfiguration("w", "D", {});
  assert.equal(configurations.at(-1)!.createdAt, "2999-01-01T00:00:00.001Z");
  // As text, "z" sorts after the time of "D" as well, so `max` picks it, and it can't be read as a
  // date.
  query("UPDATE kanban_configurations SET created_at = 'z' WHERE name = 'C'");
  assert.throws(() => store.createKanbanConfiguration("w", "E", {}), {
    message: "Kanban configuration creation time is invalid.",
  });
});

test("a copy takes the source's values, and deleting makes the oldest active", (t) => {
  const { store, first, second, third } = openWithThree(t);
  const copied = store.duplicateKanbanConfiguration("w", first);
  assert.equal(activeName(copied), "默认配置 副本");
  assert.deepEqual(copied.configurations[3]!.values, { tone: "dry" });
  assert.equal(activeName(store.selectKanbanConfiguration("w", third)), "C");
  // "C" was active and "B" is deleted, yet the choice moves to the oldest one.
  assert.equal(activeName(store.deleteKanbanConfiguration("w", second)), "默认配置");
  store.deleteKanbanConfiguration("w", first);
  store.deleteKanbanConfiguration("w", third);
  // Just the copy is left by now. The count is checked before the id, so even an unknown id gets
  // this message.
  assert.throws(() => store.deleteKanbanConfiguration("w", "unknown"), {
    message: "The last Kanban configuration cannot be deleted.",
  });
});

test("values hold their files until they are replaced or the configuration goes", (t) => {
  const { store, first, third } = openWithThree(t);
  const [a, b] = [fileReference("a"), fileReference("b")];
  const due = () => store.listPendingMigrationFileCleanup("retention").map((file) => file.id);
  store.saveKanbanConfigurationValues("w", first, { files: JSON.stringify([a, b]) });
  // From here on two configurations hold file a, and one holds file b.
  store.saveKanbanConfigurationValues("w", third, { file: JSON.stringify(a) });
  // A rename passes no values, so the held files must stay held.
  store.renameKanbanConfiguration("w", first, "Renamed");
  assert.deepEqual(due(), []);
  store.updateKanbanConfiguration("w", first, { values: {} });
  // File a is still held by "C".
  assert.deepEqual(due(), [b.id]);
  store.deleteKanbanProjectState("w");
  assert.deepEqual(due(), [b.id, a.id]);
  assert.deepEqual(store.readKanbanConfigurations("w"), { configurations: [] });
});

describe("is refused", () => {
  type Store = ReturnType<typeof openWithThree>["store"];
  const cases: Record<string, [(store: Store, id: string) => unknown, message: string]> = {
    "a blank workflow": [
      (store) => store.readKanbanConfigurations(" "),
      "Kanban workflow id must not be empty.",
    ],
    "a blank configuration": [
      (store) => store.selectKanbanConfiguration("w", ""),
      "Kanban configuration id must not be empty.",
    ],
    "a blank name": [
      (store, id) => store.renameKanbanConfiguration("w", id, " "),
      "Kanban configuration name must not be empty.",
    ],
    "an unknown configuration": [
      (store) => store.deleteKanbanConfiguration("w", " x "),
      'Kanban configuration " x " does not exist.',
    ],
  };
  // Each case gets a fresh store, so one that did change something couldn't disturb the next.
  for (const [name, [operation, message]] of Object.entries(cases)) {
    test(name, (t) => {
      const { store, state, first } = openWithThree(t);
      assert.throws(() => operation(store, first), { message });
      assert.deepEqual(store.readKanbanConfigurations("w"), state);
    });
  }
});
