/*
 * Runs renameLocalKVWorkflow and copyLocalKVWorkflow on a store in a temporary folder, and reads
 * the values back through contexts opened under both names. A rename moves the readable values and
 * replaces those of the same key under the new name. A copy leaves the old values in place and
 * only fills gaps under the new name.
 */
import assert from "node:assert/strict";
import { globSync, writeFileSync } from "node:fs";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  copyLocalKVWorkflow,
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  renameLocalKVWorkflow,
} from "../index.ts";

test("values move to the new name of their workflow, except damaged ones", async (t) => {
  const rootDir = createTemporaryFolder(t);
  const store = createLocalWorkflowKVStore({ rootDir });
  const open = (workflowName: string) =>
    createWorkflowKVContext({ store, workflowName, conversationId: "one" });
  const [old, next] = [open("old"), open("next")];
  await old.workflow.setValue("damaged", 1);
  // The pattern leaves out the .meta.json summaries. Only one workflow entry is stored so far, so
  // the first match is the one to damage. After the writes below that would no longer be certain.
  writeFileSync(globSync(`${rootDir}/workflow/*/!(*.meta).json`)[0]!, "{");
  await next.workflow.setValue("a", "replaced");
  await next.workflow.setValue("b", "kept");
  await old.workflow.setValue("a", "moved");
  await old.conversation.setValue("a", "moved");
  await old.setValue("a", "global");

  const rename = { rootDir, workflowName: "old", nextWorkflowName: "next" };
  // The second round finds only the damaged entry under the old name, and must change nothing.
  for (let time = 1; time <= 2; time += 1) {
    await renameLocalKVWorkflow(rename);
    const values = [next.workflow.getValue("a"), next.workflow.getValue("b")];
    assert.deepEqual(await Promise.all(values), ["moved", "kept"]);
    assert.equal(await next.conversation.getValue("a"), "moved");
    assert.equal(await next.getValue("a"), "global");
    assert.equal(await old.workflow.getValue("a"), undefined);
    await assert.rejects(old.workflow.getValue("damaged"), /unreadable/);
  }
});

test("copied values stay for whoever goes on under the old name, and replace none", async (t) => {
  const rootDir = createTemporaryFolder(t);
  const store = createLocalWorkflowKVStore({ rootDir });
  const [old, next] = ["old", "next"].map((workflowName) =>
    createWorkflowKVContext({ store, workflowName, conversationId: "one" }),
  );
  await old!.workflow.setValue("a", "copied");
  await old!.workflow.setValue("b", "copied");
  await next!.workflow.setValue("b", "kept");
  await copyLocalKVWorkflow({ rootDir, workflowName: "old", nextWorkflowName: "next" });
  // The results come as a and b of next, then a and b of old. Only b was stored under both names,
  // so it alone shows which value wins.
  const values = [next!.workflow, old!.workflow].flatMap((values) => [
    values.getValue("a"),
    values.getValue("b"),
  ]);
  assert.deepEqual(await Promise.all(values), ["copied", "kept", "copied", "copied"]);
});
