/*
 * Exercises `runIf`, `runFor` and `runWhile` from the outside. Programs mostly go through
 * `runProgram`, which hands back the ordered steps, the result and a report with one entry per
 * execution, and the assertions compare these with literals. The table of round limits instead
 * calls `runWhile` directly with an empty context, as a loop needs neither observers nor an abort
 * signal.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { createInputNode } from "../nodes/index.ts";
import type { NodeExecutionReport } from "../report/types.ts";
import type { WorkflowContext } from "../run/index.ts";
import { runFor, runIf, runNode, runWhile, type RunForOptions } from "./index.ts";
import { runProgram } from "./run.testing.ts";

const input = createInputNode();

/** The parts of a node report that a control-flow call decides. */
function pick({ status, metadata, output, executionInfo, error }: NodeExecutionReport) {
  // The error is cut down to its message, so that a whole entry can be compared with `deepEqual`
  // against a plain literal.
  return { status, metadata, output, executionInfo, errMessage: error?.message };
}

describe("runIf", () => {
  test("runs the first branch that fits, inside its own execution", async () => {
    const evaluated: string[] = [];
    const branch = (label: string, fits: boolean) => ({
      label,
      description: `About ${label}`,
      // `push` returns the new length, which is at least 1, so the comparison is always true and
      // `fits` alone decides. The push is there to record which conditions were asked.
      condition: () => evaluated.push(label) > 0 && fits,
      run: (value: number, context: WorkflowContext) =>
        runNode(input, `${label} ${value}`, context),
    });
    const { steps, result, report } = await runProgram((context) =>
      runIf(7, context, {
        name: " Choose ",
        metadata: { type: "choice", colour: "red" },
        branches: [branch("a", false), branch("b", true), branch("c", true)],
      }),
    );
    assert.deepEqual(result, { ok: true, data: "b 7" });
    // Branch "c" would fit too, but the search ends at "b" and never asks it.
    assert.deepEqual(evaluated, ["a", "b"]);
    assert.deepEqual(steps, [
      "start run-if",
      "start input",
      "finish input success",
      "finish run-if success",
      "workflow_succeeded",
    ]);
    const info = {
      branch: "b",
      branchIndex: 1,
      selectedBranch: "b",
      selectedBranchIndex: 1,
      description: "About b",
    };
    // Of the metadata only type, title and version are kept, so `colour` is gone. The title falls
    // back to the trimmed name, as the metadata gives none.
    assert.deepEqual(pick(report.nodes[0]!), {
      status: "success",
      metadata: { type: "choice", title: "Choose", version: "1.0.0" },
      output: info,
      executionInfo: info,
      errMessage: undefined,
    });
  });

  test("an else branch has the index -1; without one the call fails", async () => {
    const branches = [{ condition: () => false, run: () => "never" }];
    const { report } = await runProgram(async (context) => {
      await runIf(1, context, { branches, else: { run: () => "else" } });
      // Nothing catches this failure, so it fails the whole program, yet the report still holds
      // both calls.
      await runIf(1, context, { branches });
    });
    const [withElse, without] = report.nodes.map(pick);
    const selected = { branch: "else", branchIndex: -1 };
    assert.deepEqual(withElse?.output, {
      ...selected,
      selectedBranch: "else",
      selectedBranchIndex: -1,
    });
    assert.equal(without?.errMessage, 'Run-if node "Run if" did not match any branch.');
    assert.deepEqual(without?.executionInfo, {});
    assert.equal(report.status, "failed");
  });
});

describe("loops", () => {
  test("each round starts from the value of the last", async () => {
    const { result, report } = await runProgram(async (context) => {
      // Iterations count from 0: 0 + 5 * 1 = 5, then 5 + 6 * 2 = 17, which is where the next loop
      // starts.
      const sum = await runFor(0, context, {
        async *items() {
          yield* [5, 6];
        },
        run: (current, item, iteration) => current + item * (iteration + 1),
      });
      return runWhile(sum, context, {
        condition: (current) => current < 100,
        // From 17 the rounds give 34 + 0 = 34, 68 + 1 = 69 and 138 + 2 = 140. That is no longer
        // below 100, so the loop ends after three rounds.
        run: (current, _context, iteration) => current * 2 + iteration,
      });
    });
    assert.deepEqual(result, { ok: true, data: 140 });
    const info = { iterations: 3, iterationCount: 3, maxIterations: 100, completed: true };
    assert.deepEqual(pick(report.nodes[1]!), {
      status: "success",
      metadata: { type: "run-while", title: "Run while", version: "1.0.0" },
      output: 140,
      executionInfo: { loopType: "while", ...info },
      errMessage: undefined,
    });
  });

  test("an endless source is stopped and closed after the limit", async () => {
    const produced: number[] = [];
    let isClosed = false;
    const options: RunForOptions<number, number> = {
      name: "Endless",
      maxIterations: 2.7,
      *items() {
        try {
          for (let item = 1; ; item += 1) {
            produced.push(item);
            yield item;
          }
        } finally {
          isClosed = true;
        }
      },
      run: (current, item) => current + item,
    };
    const { report } = await runProgram((context) => runFor(0, context, options));
    // The limit 2.7 counts as 2. The third item is still produced, because the loop learns that
    // another round is due only by asking the source for it.
    assert.deepEqual(produced, [1, 2, 3]);
    assert.ok(isClosed);
    const node = pick(report.nodes[0]!);
    assert.match(node.errMessage!, /^Run-for node "Endless" exceeded maxIterations \(2\)\. Set /);
    // The output of the two completed rounds, 1 + 2, is reported although the loop failed.
    assert.equal(node.output, 3);
    assert.deepEqual(node.executionInfo, {
      loopType: "for",
      iterations: 2,
      iterationCount: 2,
      maxIterations: 2,
      completed: false,
    });
  });

  // Values that are not positive fall back to the default of 100. A fraction is rounded down
  // instead, so 0.5 becomes a real limit of 0.
  for (const [maxIterations, rounds] of [
    [undefined, 100],
    [0, 100],
    [-3, 100],
    [Number.NaN, 100],
    [0.5, 0],
  ] as const) {
    test(`runWhile with the limit ${maxIterations} runs ${rounds} rounds`, async () => {
      let count = 0;
      const run = () => (count += 1);
      // Exactly as many rounds as the limit are allowed: the condition turns false before one more
      // is due.
      await runWhile(0, {}, { maxIterations, condition: () => count < rounds, run });
      assert.equal(count, rounds);
      const endless = runWhile(0, {}, { maxIterations, condition: () => true, run });
      await assert.rejects(endless, {
        message: new RegExp(`exceeded maxIterations \\(${rounds}\\)`),
      });
    });
  }

  test("an abort inside a loop fails the loop and leaves the node running", async () => {
    const { steps, report } = await runProgram((context, runtime) =>
      runWhile(0, context, {
        condition: () => true,
        async run(current) {
          // The first round has run its node by now. The abort comes before the second `runNode`,
          // so the steps below show "input" only once.
          if (current === 1) runtime.abort("stop");
          await runNode(input, current, context);
          return current + 1;
        },
      }),
    );
    assert.deepEqual(steps, [
      "start run-while",
      "start input",
      "finish input success",
      "finish run-while failed",
      "workflow_aborted",
    ]);
    assert.equal(report.result.data.errMessage, "stop");
  });
});
