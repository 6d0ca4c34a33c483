/*
 * Runs small workflows written as source text, inspects the same text for its structure, and
 * checks the graph that comes of putting the two together. Data goes from a temporary project
 * through the inspector and the runner, or through a list of runtime events, into
 * buildDiagramGraph; the checks then read ids, statuses, execution orders, positions or edges from
 * the result. The numbered step ids in the expectations belong to the inspected source, so a step
 * added to the shared maze can upset several tests at once. The last group executes no workflow
 * and looks at placement alone.
 */
import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { describe, test, type TestContext } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { inspectLocalWorkflowStructure } from "orvanta/structure";
import {
  RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID,
  runLocalWorkflowWithReport,
  type WorkflowRuntimeEvent,
} from "orvanta";
import { createProject } from "../../../../../runtime/runner/temporary-project.testing.ts";
import {
  applyRuntimeEventsToRunRecord,
  type LocalRunRecord,
  type RunReport,
} from "../../../model/runs/index.ts";
import { buildDiagramGraph, type DiagramGraph } from "./index.ts";
import { createModule } from "./module.testing.ts";

// Labels such as "Run for" are translated and the expectations hold the English ones, so the
// language has to be set before a graph is built.
initI18n({ preference: "en" });

/**
 * The round trip through JSON drops keys that are undefined and turns dates into strings, so the
 * graph gets plain data, as from a stored report. The type is a bare claim of the caller; nothing
 * checks the shape.
 */
const toJson = <T>(value: unknown) => JSON.parse(JSON.stringify(value)) as T;

/** Everything happens in the same few milliseconds, as in most workflows. */
const MAZE = createModule(
  `const sayNode = workflow.createOutputNode({ name: "say", format: String });
  const shoutNode = workflow.createOutputNode({ name: "shout", format: String });
  const fallNode = workflow.createOutputNode({ name: "fall", format: () => { throw new Error("The floor gave way."); } });
  const askNode = workflow.createUserInputNode({ name: "ask", title: "Where to?", params: [{ name: "way" }] });
  const cellar = workflow.defineWorkflow({
    name: "cellar",
    async run(input, context) {
      await workflow.runNode(sayNode, "down", context);
      await workflow.runNode(shoutNode, "deeper", context);
    },
  });`,
  `await workflow.runFor(0, context, {
        name: "floors",
        items: () => [1, 2],
        run: async () => {
          await workflow.runWhile(0, context, {
            name: "doors",
            condition: (step) => step < 2,
            run: async (step) => { await workflow.runNode(sayNode, step, context); return step + 1; },
          });
          await workflow.runNode(shoutNode, "up", context);
        },
      });
      await workflow.runWorkflow(cellar, "", context);
      await workflow.runNode(shoutNode, "behind the cellar", context);
      if (mode === "never") await workflow.runNode(sayNode, "never", context);
      await workflow.runIf(mode, context, {
        branches: [
          { label: "fall", condition: (mode) => mode === "fall", run: async () => { await workflow.runNode(fallNode, "", context); } },
        ],
        else: { run: async () => {
          await workflow.runFor(0, context, { name: "questions", items: () => [1, 2], run: async (_, place) => {
            if (place === 2) await workflow.runNode(askNode, "", context);
          } });
          await workflow.runNode(shoutNode, "on", context); } },
      });
      await workflow.runNode(shoutNode, "out", context);`,
);

/** What the diagram shows of each step that the run has come to. */
function readSteps({ nodes }: DiagramGraph): Record<string, string> {
  // Idle steps are left out, so comparing the whole record also proves that the steps absent from
  // it have no status.
  const reached = nodes.filter(({ status }) => status);
  return Object.fromEntries(
    reached.map(({ id, label, status, runtimeNode }) => {
      // A path and the two ends can have a status without an execution of their own; then the
      // status stands alone. Otherwise order and title are joined, as in "3.say".
      const execution =
        runtimeNode && `${runtimeNode.order}.${String(runtimeNode.metadata?.title)}`;
      // The id keeps steps with the same label apart. By label alone, the shout steps would
      // overwrite one another in the record.
      return [`${id} ${label}`, [status, execution].filter(Boolean).join(" ")];
    }),
  );
}

/**
 * The orders tell which execution a repeated step shows. Two floors with two doors each take 1 to
 * 9: floors 1, doors 2, say 3 and 4, shout 5, then doors 6, say 7 and 8, shout 9. Where all went
 * well, the first one is shown. The cellar is 10 and its own two steps take 11 and 12, which is
 * why the shout behind it is 13.
 */
const COMMON_STEPS = {
  "diagram-input Input": "success",
  "loop_3 Run for": "success 1.floors",
  "loop_4 Run while": "success 2.doors",
  "call_5 say": "success 3.say",
  "call_6 shout": "success 5.shout",
  "call_7 cellar": "success 10.cellar",
  "call_8 shout": "success 13.shout",
};

describe("a run is laid onto the steps that it has done", () => {
  test("a failure inside a path", async (t) => {
    const workflowDir = createProject(t, { "index.ts": MAZE, "package.json": "{}" });
    const structure = inspectLocalWorkflowStructure({ workflowDir });
    const report = toJson<RunReport>(
      await runLocalWorkflowWithReport({ workflowDir, args: ["fall"] }),
    );
    const graph = buildDiagramGraph(structure, report);
    // The failure spreads outwards from the call to its path, the branch and the result, while the
    // steps before it keep their success. The else path and the last shout are absent, as the run
    // did not get that far.
    assert.deepEqual(readSteps(graph), {
      ...COMMON_STEPS,
      "run_if_10 Run if": "failed 14.Run if",
      "run_if_10-path-0 fall": "failed",
      "call_11 fall": "failed 15.fall",
      "diagram-result Result": "failed",
    });
    assert.equal(graph.nodes.find(({ id }) => id === "call_11")?.error, "The floor gave way.");
    // An inner loop comes before the one around it, so loop_4 precedes loop_3. The doors go round
    // four times in all, but twice on each floor, and 2× is what the box shows. The loop on the
    // other path has neither a count nor a status.
    assert.deepEqual(
      graph.loops.map(({ id, detail, status }) => [id, detail, status]),
      [
        ["loop_4", "2×", "success"],
        ["loop_3", "2×", "success"],
        ["loop_12", undefined, undefined],
      ],
    );
  });

  test("by its names, where a report of an older runtime notes no places; in doubt, a step stays idle", async (t) => {
    const workflowDir = createProject(t, {
      "package.json": "{}",
      "nodes.ts": `export const stirNode = workflow.createInputNode({ name: "stir" });
        export const tasteNode = workflow.createInputNode({ name: "taste" });
        export const addNode = workflow.createInputNode({ name: "add" });`,
      "index.ts": createModule(
        `import { addNode, stirNode as mixNode, tasteNode } from "./nodes";`,
        `if (mode === "never") await workflow.runNode(addNode, "never", context);
         await workflow.runNode(addNode, 1, context);
         await workflow.runFor(0, context, { items: () => [1, 2], run: () => workflow.runNode(mixNode, 2, context) });
         await workflow.runNode(tasteNode, 3, context);`,
      ),
    });
    const report = toJson<RunReport>(await runLocalWorkflowWithReport({ workflowDir }));
    const findsSteps = (nodes: RunReport["nodes"]) => {
      // Inspected anew on each call, because the source is rewritten between the two checks below.
      const structure = inspectLocalWorkflowStructure({ workflowDir });
      // The source has two calls of the add node and the run has one execution of it. The name
      // cannot tell which call that was, so neither is listed. The stir step is found although the
      // source calls it by the alias mixNode.
      assert.deepEqual(readSteps(buildDiagramGraph(structure, { ...report, nodes })), {
        "diagram-input Input": "success",
        "loop_3 Run for": "success 2.Run for",
        "call_4 stir": "success 3.stir",
        "call_5 taste": "success 5.taste",
        "diagram-result Result": "success",
      });
    };
    findsSteps(report.nodes.map((node) => ({ ...node, location: undefined })));

    // Between these and today's, places were all that told a call.
    const file = path.join(workflowDir, "index.ts");
    // The empty line in front moves the code down by one, so the recorded lines no longer fit the
    // source.
    writeFileSync(file, `\n${readFileSync(file, "utf8")}`);
    findsSteps(
      report.nodes.map(({ location, ...node }) => {
        return { ...node, location: { ...location!, call: undefined } };
      }),
    );
  });

  test("after an edit, each step shows what it did itself", async (t) => {
    const say = (text: string) => `await workflow.runNode(sayNode, "${text}", context);`;
    // In the helper, sayNode is a parameter that hides the constant and here holds shoutNode. What
    // it executes must not be taken for one of the sayNode calls written out below it.
    const write = (...steps: string[]) =>
      createModule(
        `const sayNode = workflow.createOutputNode({ name: "say" });
         const shoutNode = workflow.createOutputNode({ name: "shout" });
         const tell = (sayNode, context) => workflow.runNode(sayNode, "", context);`,
        ["await tell(shoutNode, context);", ...steps].join("\n"),
      );
    const [morning, balance, bye] = ["Good morning", "Your balance is 10", "Good bye"].map(say);
    const workflowDir = createProject(t, {
      "package.json": "{}",
      "index.ts": write(morning!, balance!, say("Again"), say("Again"), bye!),
    });
    const report = toJson<RunReport>(await runLocalWorkflowWithReport({ workflowDir }));
    // The report stays that of the first run; only the source is read again, so the second check
    // lays an old run onto edited steps.
    const readInputs = () => {
      const { nodes } = buildDiagramGraph(inspectLocalWorkflowStructure({ workflowDir }), report);
      const steps = nodes.filter(({ kind }) => kind === "output-node");
      return steps.map(({ runtimeNode }) => runtimeNode?.input);
    };
    const texts = ["Good morning", "Your balance is 10", "Again", "Again", "Good bye"];
    assert.deepEqual(readInputs(), texts);

    const file = path.join(workflowDir, "index.ts");
    // In the replacement, $& stands for the matched text. The argument moves to a line of its own,
    // and the call still does the same.
    const wrapped = balance!.replace('"Your balance is 10"', "\n  $&");
    writeFileSync(file, write(bye!, morning!, say("Your card is blocked"), wrapped, say("Again")));
    // One value for each call in its new order. The farewell and the greeting keep their inputs
    // though they changed places, and the balance keeps its own despite the line break. The card
    // text did not exist when the run was made. "Again" ran twice and has one call left, so it
    // stays idle.
    assert.deepEqual(readInputs(), [texts[4], texts[0], undefined, texts[1], undefined]);
  });

  test("what runs inside a call of the same workflow is not its own, also while the call goes on", async (t) => {
    const workflowDir = createProject(t, {
      "package.json": "{}",
      "index.ts": createModule(
        `const sayNode = workflow.createOutputNode({ name: "say", format: String });`,
        `if (mode === "inside") await workflow.runNode(sayNode, "Hello", context);
         else await workflow.runWorkflow(main, "inside", context, { name: "once more" });`,
      ),
    });
    const structure = inspectLocalWorkflowStructure({ workflowDir });
    const report = toJson<RunReport>(await runLocalWorkflowWithReport({ workflowDir }));
    // The run has two executions, the call and the step inside it. Taking away both marks means
    // that the step has to be recognized as foreign without them.
    const [call, step] = report.nodes.map((node) => {
      return { ...node, location: undefined, isInCalledWorkflow: undefined };
    });
    // Spread over the finished call, these values make it look as it would before its end.
    const isAtWork = {
      status: "running",
      executionInfo: undefined,
      startedByEnd: undefined,
    } as const;
    const nodes = [{ ...call!, ...isAtWork }, step!];
    const live = { ...report, status: "running", nodes } as const;
    // The say step is absent although its execution is among the nodes: it belongs to the inner
    // run of the same source, not to the one drawn.
    assert.deepEqual(readSteps(buildDiagramGraph(structure, live)), {
      "diagram-input Input": "success",
      "branch_1-path-1 else": "running",
      "call_2 main": "running 1.once more",
      "diagram-result Result": "running",
    });
  });

  test("paths that begin alike are told apart", async (t) => {
    const say = (name: string) => `await workflow.runNode(${name}Node, "", context);`;
    // The loop has no name and the same items on both paths, so its body is all that tells one
    // from the other.
    const loop = (body: string) =>
      `await workflow.runFor(0, context, { items: () => [1], run: async () => { ${body} } });`;
    const workflowDir = createProject(t, {
      "package.json": "{}",
      "index.ts": createModule(
        ["a", "b"]
          .map((name) => `const ${name}Node = workflow.createOutputNode({ name: "say-${name}" });`)
          .join("\n"),
        `if (mode === "a") { ${loop(say("a"))} } else { ${loop(say("b"))} }
         await workflow.runIf(0, context, {
           branches: [{ label: "quiet", condition: () => true, run: async () => { if (mode === "a") { ${say("a")} } } }],
         });
         ${say("a")}`,
      ),
    });
    const structure = inspectLocalWorkflowStructure({ workflowDir });
    const report = await runLocalWorkflowWithReport({ workflowDir, args: ["b"] });
    const graph = buildDiagramGraph(structure, toJson<RunReport>(report));
    // With mode "b", the first if takes its else path, and the inner if of the quiet branch is
    // passed over. Of the three say-a and say-b calls before and inside those paths, say-b alone
    // ran; the single say-a execution must go to the last call and not to an earlier one of the
    // same name.
    assert.deepEqual(
      graph.nodes.flatMap(({ kind, runtimeNode }) =>
        kind === "output-node" ? [runtimeNode?.metadata?.["title"]] : [],
      ),
      [undefined, "say-b", undefined, "say-a"],
    );
  });

  test("a question, its answer, and the same while it is watched", async (t) => {
    const files = { "index.ts": MAZE, "package.json": `{ "id": "maze" }` };
    let workflowDir = createProject(t, files);
    let structure = inspectLocalWorkflowStructure({ workflowDir });
    // Without an answered id the question gets no input, so the run stops there and reports itself
    // as waiting.
    const waiting = await runMaze(workflowDir);
    const waitingSteps = {
      ...COMMON_STEPS,
      "run_if_10 Run if": "waiting 14.Run if",
      "run_if_10-path-1 else": "waiting",
      "loop_12 Run for": "waiting 15.questions",
      "branch_6-path-0 if": "waiting",
      "call_13 ask": "waiting 16.Where to?",
      "diagram-result Result": "waiting",
    };
    assert.deepEqual(readSteps(buildDiagramGraph(structure, waiting.report)), waitingSteps);
    // A run that was given up has no open question any more. The steps that waited then count as
    // failed, but without an error text, since nothing was thrown.
    const withoutAnswer = { ...waiting.report, status: "aborted", pendingUserInput: undefined };
    const givenUp = buildDiagramGraph(structure, withoutAnswer as RunReport);
    // The word occurs in the statuses and nowhere else in this record, so replacing it in the JSON
    // text changes nothing but them.
    const failedSteps = JSON.stringify(waitingSteps).replaceAll("waiting", "failed");
    assert.deepEqual(readSteps(givenUp), JSON.parse(failedSteps));
    assert.ok(givenUp.nodes.every(({ error }) => error === undefined));

    // The record built from events has to give the same steps as the finished report.
    const live = follow(waiting.events);
    assert.deepEqual(readSteps(buildDiagramGraph(structure, live?.report)), waitingSteps);

    // Edited in between, so that the steps around the question end in another line than they began.
    workflowDir = createProject(t, { ...files, "index.ts": `\n${MAZE}` });
    structure = inspectLocalWorkflowStructure({ workflowDir });
    const answered = await runMaze(workflowDir, waiting.report.pendingUserInput!.requestId);
    const finalSteps = readSteps(buildDiagramGraph(structure, answered.report));
    assert.deepEqual(finalSteps, {
      ...COMMON_STEPS,
      "run_if_10 Run if": "success 14.Run if",
      "run_if_10-path-1 else": "success",
      "loop_12 Run for": "success 15.questions",
      "branch_6-path-0 if": "success",
      "call_13 ask": "success 16.Where to?",
      "call_14 shout": "success 17.shout",
      "call_15 shout": "success 18.shout",
      "diagram-result Result": "success",
    });
    // The first step to start after the answer is the shout with order 17. The slice includes its
    // start, so the record is caught while that step is under way.
    const place = answered.events.findIndex(({ type }) => type === "node_started");
    const goingOn = follow(answered.events.slice(0, place + 1), live);
    assert.deepEqual(readSteps(buildDiagramGraph(structure, goingOn?.report)), {
      ...waitingSteps,
      "run_if_10 Run if": "running 14.Run if",
      "run_if_10-path-1 else": "running",
      "loop_12 Run for": "success 15.questions",
      "branch_6-path-0 if": "success",
      "call_13 ask": "success 16.Where to?",
      "call_14 shout": "running 17.shout",
      "diagram-result Result": "running",
    });
    // Starts from the waiting record again and not from goingOn, so that the new events are
    // applied to it once, from first to last.
    const ended = follow(answered.events, live);
    assert.deepEqual(readSteps(buildDiagramGraph(structure, ended?.report)), finalSteps);
  });

  test("a step of a loop that is under way once more, whatever became of it before", async (t) => {
    const workflowDir = createProject(t, { "index.ts": MAZE, "package.json": "{}" });
    const { events } = await runMaze(workflowDir);
    const isSay = (event: WorkflowRuntimeEvent) =>
      event.type === "node_started" && event.metadata?.title === "say";
    // The first floor gives say 3 and 4, so the third start is order 7, in the second round of
    // floors.
    const third = events.indexOf(events.filter(isSay)[2]!);
    const { report } = follow(events.slice(0, third + 1))!;
    // Marks the first say as failed, to show that an earlier round does not outweigh the one under
    // way.
    const nodes = report.nodes.map((node) => {
      return node.order === 3 ? { ...node, status: "failed" as const } : node;
    });
    const graph = buildDiagramGraph(inspectLocalWorkflowStructure({ workflowDir }), {
      ...report,
      nodes,
    });
    // Steps at work show their current execution, so doors is 6 and say is 7. The shout has not
    // been reached on this floor and keeps order 5 from the one before.
    assert.deepEqual(readSteps(graph), {
      "diagram-input Input": "success",
      "loop_3 Run for": "running 1.floors",
      "loop_4 Run while": "running 6.doors",
      "call_5 say": "running 7.say",
      "call_6 shout": "success 5.shout",
      "diagram-result Result": "running",
    });
  });
});

/**
 * Passing an earlier record as `run` continues it; with null a new one is begun. The result can be
 * null, which is why callers use `?.` or `!`.
 */
function follow(events: WorkflowRuntimeEvent[], run: LocalRunRecord | null = null) {
  return applyRuntimeEventsToRunRecord(run, toJson(events), { workflowId: "maze" });
}

/** With an answer, the run goes on as it does in the application: only what is new is told. */
async function runMaze(workflowDir: string, answeredId?: string) {
  const events: WorkflowRuntimeEvent[] = [];
  const report = await runLocalWorkflowWithReport({
    workflowDir,
    runId: "run",
    onRuntimeEvent: (event) => events.push(event),
    userInput: {
      [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: answeredId,
      // Gives the input for the one request named by the caller. With no id given, no request
      // matches and the question stays open.
      getResolvedInput: (requestId, { nodeName }) =>
        requestId === answeredId
          ? { requestId, nodeName, values: { way: "left" }, submittedAt: new Date() }
          : undefined,
      // Nobody is asked during the run; an open question is read from pendingUserInput in the
      // report instead.
      requestInput() {},
    },
  });
  return { events, report: toJson<RunReport>(report) };
}

test("a step tells which loops and paths are around it", (t) => {
  const workflowDir = createProject(t, { "index.ts": MAZE, "package.json": "{}" });
  const { nodes } = buildDiagramGraph(inspectLocalWorkflowStructure({ workflowDir }));
  const around = (step: string) => nodes.find(({ id }) => id === step)!.surroundings;
  // The outermost comes first. A step at the top level has undefined here, not an empty text.
  assert.equal(around("call_5"), "Run for: floors, Run while: doors");
  assert.equal(around("call_8"), undefined);
  assert.equal(around("call_9"), 'If branch: mode === "never"');
  assert.equal(around("call_13"), "Run if: else, Run for: questions, If branch: place === 2");
});

describe("the steps stand on a grid", () => {
  const inspect = (t: TestContext, body: string) =>
    inspectLocalWorkflowStructure({
      workflowDir: createProject(t, {
        "package.json": "{}",
        "index.ts": createModule(
          `const model = workflow.createLLMNode({ name: "a", provider: mill, system: "s" });
           const show = workflow.createOutputNode({ name: "b" });`,
          body,
        ),
      }),
    });

  test("paths side by side, a provider above its call", (t) => {
    const graph = buildDiagramGraph(
      inspect(
        t,
        `await workflow.runNode(model, mode, context);
         await workflow.runIf(mode, context, {
           branches: [{ label: "yes", condition: (x) => x, run: async () => { await workflow.runNode(show, 1, context); } }],
           else: { run: () => 1 },
         });
         await workflow.runNode(show, 2, context);`,
      ),
    );
    // Column x is 24 + 276 × column, and row y is 20 + 140 × row. Two paths of one column each
    // make the whole two wide, so single steps stand at column 0.5, which gives 162, and the paths
    // at 24 and 300. The step after the branch goes below the longer path, in row 6, at 860.
    assert.deepEqual(
      graph.nodes.map(({ label, x, y }) => [label, x, y]),
      [
        ["Input", 162, 20],
        ["Provider", 162, 160],
        ["a", 162, 300],
        ["Run if", 162, 440],
        ["yes", 24, 580],
        ["b", 24, 720],
        ["else", 300, 580],
        ["b", 162, 860],
        ["Result", 162, 1000],
      ],
    );
    // The right path ends at 300 + 220 and the last row at 1000 + 96; the padding of 24 and 20 is
    // added to these.
    assert.deepEqual([graph.width, graph.height], [544, 1116]);
    // The pattern cuts out ids such as call_1 and leaves the endings and the running number. Edges
    // 7 and 8 lead to the same step, one from each path; the empty else path is joined by its own
    // node.
    assert.deepEqual(
      graph.edges.map(({ id }) => id.replace(/\w+?_\d+/g, "")),
      [
        "diagram-input->-provider-1",
        "-provider->-2",
        "->-3",
        "->-path-0-4",
        "-path-0->-5",
        "->-path-1-6",
        "->-7",
        "-path-1->-8",
        "->diagram-result-9",
      ],
    );
  });

  test("a loop without steps leaves its row free, and boxes hold those inside them", (t) => {
    const { nodes, loops } = buildDiagramGraph(
      inspect(
        t,
        `await workflow.runFor(0, context, { items: () => mode, run: async () => {
           await workflow.runWhile(0, context, { condition: () => false, run: () => 1 });
         } });
         await workflow.runNode(show, 2, context);`,
      ),
    );
    // Turns y back into rows. Row 3 is the free one, kept for the empty body of the inner loop.
    assert.deepEqual(
      nodes.map(({ y }) => (y - 20) / 140),
      [0, 1, 2, 4, 5],
    );
    // Sizes become right and bottom edges, so that the two boxes can be compared directly.
    const [inner, outer] = loops.map(({ x, y, width, height }) => [x, y, x + width, y + height]);
    // The free place is at 24, 440. The box reaches 20 to either side of a node's width, 38 above
    // it and 32 below its height.
    assert.deepEqual(inner, [4, 402, 264, 568]);
    // The sides and the bottom lie 4 outside the inner box. The top comes from the inner loop's
    // own node at 300, less 38.
    assert.deepEqual(outer, [0, 262, 268, 572]);
  });

  test("without steps only the ends are drawn; an unknown entrypoint has none", (t) => {
    const structure = inspect(t, `await workflow.runNode(show, 2, context);`);
    const report = { entrypointId: "gone", status: "failed", nodes: [] } as unknown as RunReport;
    // No structure at all and a report for an entrypoint that the structure lacks must both give
    // the bare input and result.
    for (const graph of [buildDiagramGraph(), buildDiagramGraph(structure, report)]) {
      assert.deepEqual(
        graph.nodes.map(({ x, y }) => [x, y]),
        [
          [24, 20],
          [24, 160],
        ],
      );
      assert.deepEqual([graph.width, graph.height], [268, 276]);
    }
    // The same structure without that report has its step again, so the unknown entrypoint is what
    // emptied the other graph.
    assert.equal(buildDiagramGraph(structure).nodes.length, 3);
  });
});
