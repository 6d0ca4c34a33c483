/*
 * Tests the command line on two levels. The argument functions are called directly, one feeding
 * the other as in a real start; then the library is started as a program in child processes,
 * inside a temporary workspace, and judged by exit code and output.
 */
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import path from "node:path";
import { test } from "node:test";
import { createEntryModule, createProject } from "../temporary-project.testing.ts";
import { parseExecutorCliArguments, splitWorkflowArguments } from "./arguments.ts";

const LIBRARY = path.resolve(import.meta.dirname, "../../index.ts");
/** Where the command keeps compiled modules, too. */
const COMPILE_CACHE = path.resolve(LIBRARY, "../../node_modules/.cache/orvanta");

test("only what stands before the first separator concerns the command line itself", () => {
  // The first "--" is taken out by the first function, so in `hello a -- b --entrypoint main` the
  // entrypoint is still read. With `hello -- -- --entrypoint main` the second "--" reaches the
  // other function, which leaves everything after it as plain arguments. In `-- hello` nothing
  // stands before the separator, so it is kept and becomes the workflow's name.
  const cases: [
    args: string,
    json: boolean,
    workflowName?: string,
    rest?: string[],
    id?: string,
  ][] = [
    ["", false, undefined, []],
    ["hello a --json b", true, "hello", ["a", "b"]],
    ["hello --json -- --json", true, "hello", ["--json"]],
    ["hello a -- b --entrypoint main", false, "hello", ["a", "b"], "main"],
    ["hello -- -- --entrypoint main", false, "hello", ["--entrypoint", "main"]],
    ["-- hello", false, "--", ["hello"]],
  ];
  for (const [text, json, workflowName, args, entrypointId] of cases) {
    // Without the filter, the empty text would give one empty argument instead of none.
    const parsed = parseExecutorCliArguments(text.split(" ").filter(Boolean));
    assert.equal(parsed.json, json, text);
    assert.deepEqual(
      splitWorkflowArguments(parsed.argv),
      { workflowName, entrypointId, args },
      text,
    );
  }
  // A blank value counts as missing, just like none at all.
  assert.throws(() => splitWorkflowArguments(["hello", "--entrypoint", " "]), {
    type: "input_validation",
    message: "Missing value for --entrypoint.",
  });
});

test("the library runs the workflows of a workspace as a program", async (t) => {
  const cwd = createProject(t, {
    "workspace/workflow/hello/package.json": "{}",
    "workspace/workflow/hello/index.ts": createEntryModule(
      `await workflow.runNode(show, { items: [{ title: " One ", content: 1n }, "two"] }, context);
       await workflow.runStreamNode(tell, {}, context);
       return { errCode: input.args.length, errMessage: "" };`,
      {
        head: `const show = workflow.createOutputNode({ name: "items" });
          const tell = workflow.createOutputNode({
            name: "words",
            stream: () => ["a", { type: "output_item_start", item: { title: " " } }, "b"],
            format: () => "unused",
          });`,
      },
    ),
    "workspace/workflow/stuck/index.ts": createEntryModule("await new Promise(() => {});"),
    "workspace/workflow/odd/index.ts": createEntryModule(
      `setInterval(() => {}, 1000);
       return { errCode: 0, errMessage: "", get own() { throw new Error("no"); } };`,
    ),
  });
  // Resolves for failing programs too: the error that `execFile` passes for a nonzero exit is
  // ignored, and the code is read from the child.
  const start = (...args: string[]) =>
    new Promise<{ code: number; stdout: string; stderr: string }>((resolve) => {
      const env = {
        ...process.env,
        NODE_COMPILE_CACHE: COMPILE_CACHE,
        WORKFLOW_KV_STORE_DIR: path.join(cwd, "kv"),
      };
      const child = execFile(
        process.execPath,
        [LIBRARY, ...args],
        { cwd, env },
        (_, stdout, stderr) => resolve({ code: child.exitCode!, stdout, stderr }),
      );
    });

  // The programs run at the same time, but results come in the order of this list. "more" is one
  // argument, and `hello` returns the number of its arguments as `errCode`, so that run fails with
  // 1.
  const [shown, failed, missing, stuck, odd] = await Promise.all([
    start("hello"),
    start("hello", "more", "--json"),
    start("--structure"),
    start("stuck"),
    start("odd", "--json"),
  ]);
  // Titles are trimmed, and a blank one is shown as "Output". What the `format` of the streaming
  // node returns is not printed.
  assert.deepEqual(shown, { code: 0, stdout: "One\n1\ntwo\na\nOutput\nb\n", stderr: "" });
  assert.equal(failed.code, 1);
  const report = JSON.parse(failed.stdout);
  // JSON has no bigint, so `1n` is reported as the text "1n". Outputs made before the failure stay
  // in the report.
  assert.deepEqual([report.status, report.outputs[0].output.items[0].content], ["failed", "1n"]);
  assert.equal(missing.code, 1);
  assert.equal(
    JSON.parse(missing.stdout).diagnostics.error.message,
    "Missing workflow directory. Usage: orvanta structure <workflow-dir>",
  );
  assert.equal(stuck.code, 1);
  // A promise that never settles doesn't keep Node running, so the process ends with the workflow
  // unfinished, and this has to count as a failure.
  assert.match(stuck.stderr, /waits for something that can no longer happen/);
  // The interval would keep the process alive, so a finished run must end it regardless. A getter
  // that throws is replaced by a text with its message, and the run still succeeds.
  assert.deepEqual(
    [odd.code, JSON.parse(odd.stdout).result.data.output.own],
    [0, "[Unreadable: no]"],
  );
});
