/*
 * Runs workflows written by chance and checks that the diagram of each agrees with what really
 * ran. A seed gives a project, whose source is read as a structure and whose run gives a report;
 * `StepChecker` then walks the structure beside the graph built from both and collects each
 * disagreement as text. One run serves three graphs: with the full report, with a report that
 * lacks locations, and with source that was edited after the run. The edit comes last because it
 * overwrites the project's file. Steps and executions are linked by the number in a call's input,
 * independently of how the graph matched them.
 */
import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import {
  runLocalWorkflowWithReport,
  type WorkflowStructureNodeItem,
  type WorkflowStructureTreeItem,
} from "orvanta";
import { inspectLocalWorkflowStructure } from "orvanta/structure";
import { createProject } from "../../../../../runtime/runner/temporary-project.testing.ts";
import type { DiagramStatus } from "../../../model/diagnostics/index.ts";
import type { RunNodeReport, RunReport } from "../../../model/runs/index.ts";
import { summarizeDiagramRouteStatus } from "./edge-status.ts";
import { buildDiagramGraph, type DiagramGraph, type DiagramNode } from "./index.ts";
import { writeRandomProject } from "./random-workflow.testing.ts";

initI18n({ preference: "en" });

/** Each has its number; RANDOM_WORKFLOWS=500 tries more of them, FIRST_WORKFLOW=7 begins with that one. */
const FIRST = Number(process.env.FIRST_WORKFLOW ?? 1);
/**
 * With FIRST_WORKFLOW=7 and this default of 8, the seeds are 7 to 14.
 */
const COUNT = Number(process.env.RANDOM_WORKFLOWS ?? 8);

for (let seed = FIRST; seed < FIRST + COUNT; seed += 1) {
  test(`random workflow ${seed} is drawn as it ran`, async (t) => {
    const workflowDir = createProject(t, writeRandomProject(seed));
    // Reads the source anew on each call, so that the second call below sees the edited file.
    const readSteps = () => {
      const structure = inspectLocalWorkflowStructure({ workflowDir });
      return { structure, steps: structure.entrypoints![0]!.execution.children };
    };
    const { structure, steps } = readSteps();
    const report = await run(workflowDir);
    const findWrongSteps = (graph: DiagramGraph, items = steps, mayBeIdle = false) => {
      const checker = new StepChecker(report, graph, mayBeIdle);
      checker.checkItems(items);
      return checker.wrongSteps;
    };
    assert.deepEqual(findWrongSteps(buildDiagramGraph(structure, report)), []);

    // Without these two fields the graph can't place executions by location. It may then leave a
    // step without one, which is what the `true` below allows; a wrong execution still counts as
    // an error.
    const nodes = report.nodes.map((node) => {
      return { ...node, location: undefined, isInCalledWorkflow: undefined };
    });
    const ofOlderRuntime = buildDiagramGraph(structure, { ...report, nodes });
    assert.deepEqual(findWrongSteps(ofOlderRuntime, steps, true), []);

    // The report stays that of the source before the edit, while the steps to check have to be
    // those after it: their ids belong to the edited structure.
    editSteps(path.join(workflowDir, "index.ts"), seed);
    const edited = readSteps();
    const ofEarlierSource = buildDiagramGraph(edited.structure, report);
    assert.deepEqual(findWrongSteps(ofEarlierSource, edited.steps), []);
  });
}

async function run(workflowDir: string): Promise<RunReport> {
  // No question is ever answered, so a run that comes to one can't get past it. The round trip
  // through JSON leaves plain data, without properties that are undefined.
  const userInput = { getResolvedInput: () => undefined, requestInput() {} };
  return JSON.parse(JSON.stringify(await runLocalWorkflowWithReport({ workflowDir, userInput })));
}

/** Changes a step, adds one like it elsewhere, moves another one there, and removes a third. */
function editSteps(file: string, seed: number): void {
  const lines = readFileSync(file, "utf8").split("\n");
  const findStep = (number: number) => {
    // The places are searched anew for each number, as every splice shifts the lines. With seed 3
    // and five steps, step 1 is at index 3 and step 2 at index 1; after the insertion there are
    // six, and step 3 is at 9 % 6 = 3. Calls inside `Promise.all` don't begin with `await` and are
    // left alone.
    const places = [...lines.keys()].filter((place) =>
      lines[place]!.startsWith("await workflow.runNode"),
    );
    return places[(seed * number) % places.length];
  };
  const changed = findStep(1);
  // A workflow without such a line stays as it is. With at least one, the insertion before each
  // removal keeps the later searches from coming up empty.
  if (changed === undefined) return;
  // Numbers in a written project begin at 1, so no execution has 0. Both the changed step and its
  // copy are therefore expected to show no run.
  const newStep = lines[changed]!.replace(/id: \d+/, "id: 0");
  lines[changed] = newStep;
  lines.splice(findStep(2)!, 0, newStep);
  const [moved] = lines.splice(findStep(3)!, 1);
  lines.splice(findStep(5)!, 0, moved!);
  lines.splice(findStep(7)!, 1);
  writeFileSync(file, lines.join("\n"));
}

/** Compares what is drawn of each step with the executions that its call had. */
class StepChecker {
  readonly wrongSteps: string[] = [];
  readonly #executions: Map<number | undefined, RunNodeReport[]>;
  readonly #nodes: Map<string, DiagramNode>;
  readonly #runStatus: string;
  readonly #mayBeIdle: boolean;

  constructor(report: RunReport, graph: DiagramGraph, mayBeIdle: boolean) {
    this.#runStatus = report.status;
    // A step still running when the run succeeded counts as not begun, so it must not be expected
    // in the diagram. In other runs it stays in the list.
    const isLeftBehind = ({ status }: RunNodeReport) =>
      status === "running" && report.status === "success";
    this.#executions = Map.groupBy(
      report.nodes.filter((node) => !isLeftBehind(node)),
      readCallNumber,
    );
    this.#nodes = new Map(graph.nodes.map((node) => [node.id, node]));
    this.#mayBeIdle = mayBeIdle;
  }

  /** Answers the most urgent status inside. */
  checkItems(items: WorkflowStructureTreeItem[]): DiagramStatus | undefined {
    return summarizeDiagramRouteStatus(items.map((item) => this.#checkItem(item)));
  }

  #checkItem(item: WorkflowStructureTreeItem): DiagramStatus | undefined {
    switch (item.kind) {
      case "node":
        return this.#checkCall(item.callId, item);
      case "loop": {
        const own = this.#checkCall(item.loopId, item.decision);
        return summarizeDiagramRouteStatus([own, this.checkItems(item.children)]);
      }
      case "branch": {
        // `own` is false for an `if`, which has no call to check; it becomes undefined below, as a
        // status has to be.
        const own = item.source !== "if" && this.#checkCall(item.branchId, item.decision);
        const paths = item.branches.map(({ children }, place) => {
          const status = this.checkItems(children);
          // The path's node is looked up by this id, so the pattern has to stay equal to the one
          // that the graph uses.
          this.#expect(`${item.branchId}-path-${place}`, "status", status);
          return status;
        });
        return summarizeDiagramRouteStatus([own || undefined, ...paths]);
      }
      case "sequence":
        return this.checkItems(item.children);
    }
  }

  #checkCall(id: string, call: WorkflowStructureNodeItem): DiagramStatus | undefined {
    const { runtimeNode, status } = this.#nodes.get(id)!;
    // A node without an end has no number in `readCallNumber`, so there is nothing to compare it
    // with and its drawn status is taken as it is.
    const isNode = runtimeNode?.kind === "node";
    // Its number is only known at its end.
    if (isNode && !runtimeNode.endedAt) return status;
    if (this.#mayBeIdle && !runtimeNode) return status;
    // The number is read from the source text of the call, so it is also found where the input is
    // spread into a larger object, as in `runWhile`.
    const input = call.arguments.find(({ source }) => source.includes("id: "))!.source;
    const executions = this.#executions.get(Number(/id: (\d+)/.exec(input)![1])) ?? [];
    const asking = executions.find(({ error }) => error?.type === "user_input_required");
    const failed = executions.find(
      (execution) =>
        execution.status === "failed" ||
        (execution.status === "running" && this.#runStatus === "failed"),
    );
    // A question goes before a failure, and a failure before the first execution. If a call
    // succeeded first and failed on its second visit, the second one has to be shown, with the
    // status "failed".
    const shown = asking ?? failed ?? executions[0];
    this.#expect(id, "runtimeNode", shown);
    this.#expect(id, "status", asking ? "waiting" : failed ? "failed" : shown?.status);
    return status;
  }

  #expect(id: string, field: "status" | "runtimeNode", expected: unknown): void {
    const node = this.#nodes.get(id)!;
    // Executions are compared by their `order`, because the graph may hold copies of them rather
    // than the report's own objects. A status is compared as it is.
    const readOrder = (value: unknown) =>
      typeof value === "object" ? (value as RunNodeReport).order : value;
    const [drawn, ran] = [readOrder(node[field]), readOrder(expected)];
    if (drawn !== ran) this.wrongSteps.push(`${id} ${node.label}: ${drawn} instead of ${ran}`);
  }
}

/** The number of an execution's call; none inside of another workflow, and of a node that is still at work. */
function readCallNumber({ input, metadata, status }: RunNodeReport): number | undefined {
  // A version of "12/0" gives call 12 at depth 0, while "12/1" lies in a called workflow and gives
  // none. Without a version the split yields one part, and the number comes from the input
  // instead.
  const [call, calls] = String(metadata?.version).split("/");
  if (calls !== undefined) return calls === "0" ? Number(call) : undefined;
  if (status === "running") return undefined;
  const { id, depth } = input as Record<string, number>;
  return depth === 0 ? id : undefined;
}
