/*
 * Fills one conversation and its surroundings, deletes the conversation and checks twice what is
 * left: through the listing, and in the text of the files themselves.
 */
import assert from "node:assert/strict";
import { readFileSync, globSync } from "node:fs";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  deleteLocalKVConversation,
  listLocalWorkflowKVEntries,
} from "../index.ts";

test("what was kept for a conversation goes, and nothing else", async (t) => {
  const rootDir = createTemporaryFolder(t);
  const store = createLocalWorkflowKVStore({ rootDir });
  // The ids differ only in case, so they would collide if folders were named after them on a file
  // system that ignores case.
  const [deleted, other] = ["one", "ONE"].map((conversationId) =>
    createWorkflowKVContext({ store, workflowName: "talk", conversationId }),
  );
  for (const values of [deleted!, deleted!.workflow, other!.conversation]) {
    await values.setValue("a", "kept");
  }
  // Two entries for the conversation and the three kept ones make the total of 5.
  for (const key of ["a", "b"]) await deleted!.conversation.setValue(key, "a secret");
  assert.equal((await listLocalWorkflowKVEntries({ rootDir })).total, 5);

  await deleteLocalKVConversation({ rootDir, conversationId: "one" });
  const { items } = await listLocalWorkflowKVEntries({ rootDir });
  assert.deepEqual(
    items.map(({ scope, valuePreview }) => [scope, valuePreview]).sort(),
    ["conversation", "global", "workflow"].map((scope) => [scope, "kept"]),
  );
  // Includes folders that begin with a dot, where the index keeps the beginnings of values.
  const files = globSync(`${rootDir}/{**,.*/**}/*.*`).map((file) => readFileSync(file, "utf8"));
  assert.doesNotMatch(files.join(""), /secret/);
});
