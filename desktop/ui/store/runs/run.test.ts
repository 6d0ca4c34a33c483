import assert from "node:assert/strict";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { readCopyableRunContent } from "../../model/runs/index.ts";
import { loadWorkflows, run, useDesktopStore } from "../index.ts";

test("once a run has ended, all that it has said is copied, not only what has streamed", async (t) => {
  const { application } = await startTestStore(t);
  await openNewProject(
    application,
    `const tellNode = workflow.createOutputNode({
      name: "tell",
      stream: async function* () { yield "The oven is warm."; },
      format: ({ items }) => workflow.createOutputPayload({ items }),
    });
    await workflow.runStreamNode(tellNode, {}, context);
    const sayNode = workflow.createOutputNode({ name: "say" });
    await workflow.runNode(sayNode, "The bread is in.", context);`,
  );
  await loadWorkflows();
  await run([]);
  const { selectedRun, runOutputMarkdown: outputMarkdown } = useDesktopStore.getState();
  const copied = readCopyableRunContent(selectedRun, { outputMarkdown });
  for (const said of ["The oven is warm.", "The bread is in."]) assert.match(copied, RegExp(said));
});
