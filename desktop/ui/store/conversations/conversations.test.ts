/*
 * Sends one message through a started application and checks its answer in two places, the page's
 * store and the stored state. The workflow gives its output at once and then loops until a file
 * named go exists, so the test decides when the run ends. The project's id changes before the
 * message is sent, so the store is read under the old id and the stored state under the new one.
 */
import assert from "node:assert/strict";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { givePackageId, startTestStore } from "@orvanta/testing/store";
import { createConversation, runConversation, useDesktopStore } from "../index.ts";
import { enqueueLocalRuntimeEvent } from "../runs/index.ts";
import { hydrateLocalDesktopState } from "./index.ts";

test("an answer finds its message, also when its run begins under another id of the project", async (t) => {
  const store = await startTestStore(t);
  const { application, calls } = store;
  const { id, folderPath } = await openNewProject(
    application,
    `await workflow.runNode(workflow.createOutputNode({ name: "say" }), "Here I am.", context);
    while (!context.abortSignal.aborted && !process.getBuiltinModule("fs").existsSync("go"))
      await new Promise((resolve) => setTimeout(resolve, 10));`,
  );
  window.orvantaDesktop.onLocalProjectRuntimeEvent(enqueueLocalRuntimeEvent);
  await hydrateLocalDesktopState();
  useDesktopStore.setState({ selectedWorkflow: id });
  // The terminal gives it while nobody watches; the host finds out when it starts the run.
  const nextId = await givePackageId(folderPath);

  const release = store.hold("saveLocalConversationChanges");
  createConversation();
  void runConversation({ args: [], messageText: "Where are you?" });
  release();
  // Its run may end before the save under way.
  const sent = calls.filter((name) => /^(save|run)Local/.test(name));
  // The list was taken without an await after release(), so both saves and the run must have been
  // asked for in one synchronous stretch, with the run last.
  assert.deepEqual(sent, [
    "saveLocalConversationChanges",
    "saveLocalConversationChanges",
    "runLocalProject",
  ]);
  const readSession = () => useDesktopStore.getState().workflowConversations[id]!.sessions[0]!;
  // The output has to arrive while the run still loops. The file that lets it end is written only
  // afterwards.
  await store.until(() => readSession().messages[1]!.items!.length > 0);
  await writeFile(path.join(folderPath, "go"), "");
  await store.until(() => !readSession().activeRequestId);
  const { workflowConversations } = await application.call("readLocalDesktopState");
  for (const { messages } of [readSession(), workflowConversations[nextId]!.sessions[0]!]) {
    const [answer] = messages.slice(1);
    assert.deepEqual([answer!.status, answer!.items![0]!.content], ["success", "Here I am."]);
  }
});
