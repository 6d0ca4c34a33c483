/*
 * Runs a workflow and compares the place that the report gives for each executed call with the one
 * that static inspection finds in the same sources. The number passed as input links the two
 * sides. A second run in the same process, after one file was edited, shows which places are still
 * told.
 */
import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { runLocalWorkflowWithReport } from "./index.ts";
import { inspectLocalWorkflowStructure } from "./structure/index.ts";
import { createEntryModule, createProject } from "./temporary-project.testing.ts";

/** The input of each call is its number. */
const HELP = `
  enum Taste { Sweet }
  export class Kitchen { constructor(readonly taste = Taste.Sweet) {} }

  export const stirNode = workflow.createInputNode({ name: "stir" });
  export async function help(context: WorkflowContext) {
    /* ä𝄞 */ await workflow.runNode(stirNode, 0, context);
  }`;

/**
 * Call 3 runs inside the input of call 2, so it finishes first, and its result must be truthy for
 * the outer input to be 2. The call with -1 goes through a destructured `runNode`, not through a
 * member of `workflow`.
 */
const BODY = `
  await help(context);
  await Promise.all([1, 1].map((place) => workflow.runNode(stirNode, place, context)));
  const nested = await workflow.runNode(stirNode, await workflow.runNode(stirNode, 3, context) && 2, context);
  await workflow
    .runNode(stirNode, 4, context)
    .then((place) => place);
  await workflow.runFor(5, context, { items: () => [1], run: async (value) => {
    await workflow.runIf(6, context, { branches: [], else: { run: () => 0 } });
    return value;
  } });
  await workflow.runWorkflow(soup, 7, context);
  const { runNode } = workflow;
  await runNode(stirNode, -1, context);
  return { errCode: 0, errMessage: "" };`;

const SOUP = `import { help, stirNode } from "./help";
  const soup = workflow.defineWorkflow({
    name: "soup",
    run: (input, context) => workflow.runNode(stirNode, 8, context),
  });`;

test("executions tell where their calls stand, as the inspection does", async (t) => {
  const workflowDir = createProject(t, {
    "package.json": "{}",
    "help.ts": HELP,
    "index.ts": createEntryModule(BODY, { head: SOUP }),
  });
  const report = await runLocalWorkflowWithReport({ workflowDir });
  assert.equal(report.status, "success");
  const { apiCalls } = inspectLocalWorkflowStructure({ workflowDir }).definitions;
  const places = new Map(
    apiCalls
      .filter(({ method }) => method.startsWith("run"))
      .map(({ arguments: args, method, location }) => {
        // `runIf` and `runFor` take their input first; the other run methods take the node or
        // workflow before it.
        const input = args[/If|For/.test(method) ? 0 : 1]!.source;
        // The last digit of the input's source is the number: `await workflow.runNode(stirNode, 3,
        // context) && 2` gives 2. `place` ends in no digit and stands for 1.
        return [Number(/\d$/.exec(input)?.[0] ?? 1), location];
      }),
  );
  // Inputs 0 to 8. The destructured call is not among them.
  assert.equal(places.size, 9);
  for (const { input, location, isInCalledWorkflow } of report.nodes) {
    // Both executions with input 1 share one place. For -1 the map has no entry, so its location
    // has to be undefined.
    assert.deepEqual(location, places.get(input as number), `call ${String(input)}`);
    assert.equal(isInCalledWorkflow, input === 8 ? true : undefined);
  }

  // This process goes on with the modules that it has loaded, whose lines now hold other calls.
  const file = path.join(workflowDir, "index.ts");
  // Replaces the first match only, which is the call inside `map`.
  writeFileSync(file, readFileSync(file, "utf8").replace("place, context", "place + 1, context"));
  const { nodes } = await runLocalWorkflowWithReport({ workflowDir });
  const known = nodes.flatMap(({ location }) => (location?.call ? location.file : []));
  // No call in the edited file is identified any more, not even those whose text stayed the same;
  // `help.ts` was not touched and keeps its own.
  assert.deepEqual([...new Set(known)], ["help.ts"]);
});
