/*
 * Runs a small project that stores one workflow value, then reads it back as a page would, taking
 * the key for the single lookup from the listing.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { openNewProject, startTestApplication } from "@orvanta/testing/application";

test("a page sees what the runs of a project keep, and nothing that lies elsewhere", async (t) => {
  const application = await startTestApplication(t);
  const { call, home } = application;
  const { id } = await openNewProject(
    application,
    `await context.kv.workflow.setValue("stones", [6, 7]);`,
  );
  await call("runLocalProject", id, []);
  // The caller names a directory of its own, yet the project's values must come back all the same.
  const elsewhere = { query: "", rootDir: home };
  const { items } = await call("listLocalProjectKVEntries", id, elsewhere);
  const { key, workflowName = "" } = items[0]!;
  const entry = { scope: "workflow", workflowName, key, ...elsewhere } as const;
  assert.deepEqual((await call("getLocalProjectKVEntry", id, entry))!.value, [6, 7]);
  assert.equal(await call("getLocalProjectKVEntry", id, { ...entry, key: "gone" }), null);
});
