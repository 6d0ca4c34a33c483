/*
 * Holds back the reading of stored messages while a run goes from start to end and the project
 * gets another id. The page must follow the run's output in the meantime, and the conversation
 * that was being read must end up under the new id alone. The order of the waits matters: the read
 * is under way before the run starts, and it is released only after the selection has moved to the
 * new id.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { givePackageId, startTestStore } from "@orvanta/testing/store";
import { loadWorkflows, run, useDesktopStore } from "../index.ts";
import { hydrateLocalDesktopState } from "./index.ts";

test("while conversations are read, runs are followed and projects can get another id", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(
    store.application,
    `await workflow.runNode(workflow.createOutputNode({ name: "say" }), "Here I am.", context);
    while (!context.abortSignal.aborted && !process.getBuiltinModule("fs").existsSync("go"))
      await new Promise((resolve) => setTimeout(resolve, 10));`,
  );
  const times = { createdAt: "2026-01-05T12:00:00.000Z", updatedAt: "2026-01-05T12:00:00.000Z" };
  const session = { conversationId: "c", contextKey: "", title: "Hi", titleLocked: false };
  await store.application.host.store.withMigrationFileReferenceWrite((database) =>
    database.replaceWorkflowConversations({
      [id]: { sessions: [{ ...session, ...times, messages: [] }] },
    }),
  );
  await loadWorkflows();

  const release = store.hold("readLocalMessages");
  const read = hydrateLocalDesktopState();
  await store.until(() => store.calls.includes("readLocalMessages"));
  const ended = run([]);
  // Seeing the output before the file is written shows that events reach the page while the read
  // is still held.
  await store.until(({ selectedRun }) => selectedRun?.report.outputs?.length);
  await writeFile(path.join(folderPath, "go"), "");
  await ended;
  const nextId = await givePackageId(folderPath);
  await store.until(({ selectedWorkflow }) => selectedWorkflow === nextId);
  release();
  await read;
  // One entry with one session is expected. An entry left under the old id, or a second copy of
  // the conversation, would fail the comparison.
  const { workflowConversations } = useDesktopStore.getState();
  assert.deepEqual(
    Object.entries(workflowConversations).map(([key, { sessions }]) => [key, sessions.length]),
    [[nextId, 1]],
  );
});
