import assert from "node:assert/strict";
import { once } from "node:events";
import { suite, test } from "node:test";
import {
  createProject,
  readResult,
  readRunOutput,
  startOrvanta,
} from "../../testing/orvanta-process.ts";

const SAY_READY = `console.log("ready");`;
const NEVER = `await new Promise(() => setInterval(() => {}, 1000));`;

suite("interrupting a run", { concurrency: true }, () => {
  test("the first signal ends the run with its report, also when it comes twice", async (t) => {
    const project = createProject(
      t,
      `${SAY_READY}
      const { setTimeout: pause } = await import("node:timers/promises");
      await pause(60_000, undefined, { signal: context.abortSignal }).catch(() => pause(150));
      await workflow.runNode(show, "too late", context);`,
    );
    const child = startOrvanta(["json", project]);
    const result = readResult(child);
    await once(child.stdout, "data");
    child.kill("SIGINT");
    child.kill("SIGINT");
    const { exitCode, stdout } = await result;
    const { report } = readRunOutput(stdout);
    assert.deepEqual(
      [exitCode, report.status, report.result.data],
      [
        1,
        "aborted",
        {
          errCode: 499,
          errMessage: "Orvanta CLI process was interrupted.",
          output: null,
        },
      ],
    );
  });

  test("a run that ignores the signal is ended after five seconds", async (t) => {
    const child = startOrvanta(["json", createProject(t, SAY_READY + NEVER)]);
    const result = readResult(child);
    await once(child.stdout, "data");
    const startedAt = performance.now();
    child.kill("SIGTERM");
    const { exitCode, stdout } = await result;
    assert.deepEqual([exitCode, stdout], [130, "ready\n"]);
    assert.ok(performance.now() - startedAt > 4900);
  });
});
