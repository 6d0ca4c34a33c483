import assert from "node:assert/strict";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { parseWorkflowArgs } from "./arguments.ts";
import { createCliUserInputContext } from "./user-inputs.ts";

initI18n({ preference: "en" });

test("options are ours before --, the rest belongs to the workflow", () => {
  const cases: [line: string, expected: object][] = [
    ["/p --entrypoint main -- --x 1", { dir: "/p", args: ["--x", "1"], entrypointId: "main" }],
    ["a b", { dir: "a", args: ["b"] }],
    ["-- a", { dir: ".", args: ["a"] }],
    ["--flag x", { dir: ".", args: ["--flag", "x"] }],
    ["dir a -- b -- c", { dir: "dir", args: ["a", "b", "--", "c"] }],
    ["--run-id r dir", { dir: "dir", args: [], runId: "r" }],
    ["dir -- --run-id r", { dir: "dir", args: ["--run-id", "r"] }],
    ["--run-id=r", { dir: ".", args: ["--run-id=r"] }],
    ["dir --run-id --", { dir: "dir", args: [], runId: "--" }],
    ["dir --run-id a --run-id b --json", { dir: "dir", args: [], runId: "b", json: true }],
  ];
  for (const [line, { dir, ...expected }] of cases as [string, Record<string, string>][]) {
    assert.deepEqual(
      parseWorkflowArgs(line.split(" "), { json: false }),
      { workflowDir: path.resolve(dir!), json: false, resolvedUserInputs: [], ...expected },
      line,
    );
  }
});

const answer = (requestId: string, way: string) => ({
  requestId,
  nodeName: "user-input",
  values: { way },
  submittedAt: "2030-01-01T00:00:00.000Z",
});

test("a wrong option value is refused", () => {
  const inputs = "--resolved-user-inputs-json";
  const cases: [args: string[], message: string | RegExp][] = [
    [["dir", "--run-id"], "Missing value for --run-id."],
    [[inputs, "{}"], "--resolved-user-inputs-json must be an array."],
    [[inputs, "[null]"], "Invalid resolved user input item."],
    [
      [inputs, JSON.stringify([{ ...answer("a", "b"), submittedAt: 1 }])],
      "Invalid resolved user input item.",
    ],
    [
      [inputs, JSON.stringify([{ ...answer("a", "b"), submittedAt: "soon" }])],
      "Invalid resolved user input item.",
    ],
    [[inputs, "nonsense"], /JSON/],
    [["--tool-permissions-json", "null"], /./],
  ];
  for (const [args, message] of cases) {
    assert.throws(() => parseWorkflowArgs(args, { json: true }), { message }, args.join(" "));
  }
});

test("the newest answer is where a run resumes, the oldest of an id is the one that counts", () => {
  const answers = [
    answer("name:run:ask", "old"),
    answer("R1", "left"),
    answer("R2", "up"),
    answer("R1", "right"),
  ];
  const { resolvedUserInputs } = parseWorkflowArgs(
    ["--resolved-user-inputs-json", JSON.stringify(answers)],
    { json: true },
  );
  const context = createCliUserInputContext(resolvedUserInputs, "run");
  assert.equal(context.__workflowResumeRuntimeEventAfterRequestId, "R1");
  assert.deepEqual(context.getResolvedInput("R1", undefined as never), resolvedUserInputs[1]);
  assert.equal(context.getResolvedInput("R3", undefined as never), undefined);
  // The project has got an id since then.
  const renamed = context.getResolvedInput("id:run:ask", undefined as never);
  assert.deepEqual(renamed, resolvedUserInputs[0]);
});
