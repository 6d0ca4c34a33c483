/*
 * Tests `runToolProcess` on real Node processes, each given its script with `-e`. They show how a
 * process is ended, what becomes of the processes it started, and that a failed start resolves to
 * an outcome and does not reject.
 */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { tmpdir } from "node:os";
import { test } from "node:test";
import { runToolProcess, type ToolProcessOptions } from "./tool-process.ts";

const run = (script: string, options: Partial<ToolProcessOptions> = {}) =>
  runToolProcess(process.execPath, ["-e", script], { cwd: tmpdir(), env: process.env, ...options });

test("a process that never hears the polite signal is ended all the same", async (t) => {
  // Only the timers of this process are mocked. The scripts run in real time, and the tick below
  // skips the whole delay before SIGKILL.
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const controller = new AbortController();
  const started = Promise.withResolvers<void>();
  const outcome = run(
    // What it leaves behind holds its output open.
    `const { spawn } = require("node:child_process");
    const child = spawn(process.execPath, ["-e", "setTimeout(() => {}, 3000)"], { stdio: "inherit" });
    process.on("SIGTERM", () => {});
    require("node:fs").writeSync(1, "looping");
    for (;;);`,
    { signal: controller.signal, onOutput: () => started.resolve() },
  );
  // The script prints after it has installed its SIGTERM handler. Aborting earlier could end it by
  // the signal's default action, and the test would prove nothing.
  await started.promise;
  controller.abort();
  t.mock.timers.tick(8000);
  // Exit code 1 stands for an end by signal, which has no code of its own. `stdout` is empty
  // because `onOutput` took the text.
  assert.deepEqual(await outcome, { exitCode: 1, stdout: "", stderr: "", cancelled: true });
});

test("a run that is told to end says its last words", async () => {
  const controller = new AbortController();
  let printed = "";
  const { exitCode } = await run(
    `const end = () => process.stdout.write("report", () => process.exit(3));
    process.on("SIGTERM", end);
    const { Socket } = require("node:net");
    new Socket({ fd: 3, writable: false }).on("close", end).resume();
    console.log("ready");`,
    {
      signal: controller.signal,
      watchesHost: true,
      // Called again for "report", when the second `abort` does nothing: a controller aborts once.
      onOutput(chunk) {
        printed += chunk;
        controller.abort();
      },
    },
  );
  // Code 3 comes from the script's own handler; a killed process would give 1.
  assert.deepEqual([exitCode, printed], [3, "ready\nreport"]);
});

test("what a process has left behind ends with it and holds up nothing", async () => {
  const stubborn = `process.on("SIGTERM", () => {});
    console.log(process.pid);
    setInterval(() => {}, 1000);`;
  // The inner process prints its pid once it ignores SIGTERM, and only then does the outer one
  // exit. It also inherits standard error and so holds that pipe open: the run can't close until
  // the leftovers are killed or their streams destroyed.
  const { stdout } = await run(
    `const { spawn } = require("node:child_process");
    const stdio = ["ignore", "pipe", "inherit"];
    const child = spawn(process.execPath, ["-e", ${JSON.stringify(stubborn)}], { stdio });
    child.stdout.once("data", (pid) => process.stdout.write(pid, () => process.exit()));`,
  );
  if (process.platform === "win32") {
    // Signal 0 is not delivered; it only asks whether the process exists.
    assert.throws(() => process.kill(Number(stdout), 0), { code: "ESRCH" });
    return;
  }
  // Gone, or dead and not yet buried.
  assert.match(
    spawnSync("ps", ["-o", "stat=", "-p", stdout.trim()]).stdout.toString(),
    /^(Z.*)?$/m,
  );
});

test("whatever becomes of a process is an outcome", async () => {
  assert.deepEqual(await run("process.exitCode = 3; console.log('é'); console.error('no')"), {
    exitCode: 3,
    stdout: "é\n",
    stderr: "no\n",
    cancelled: false,
  });
  // More than a pipe holds, for a reader that never reads.
  const unread = await run("process.exit(4)", { input: "x".repeat(10_000_000) });
  // Writing to a process that has gone raises an error on its standard input. Without a listener
  // there, that would crash the application.
  assert.equal(unread.exitCode, 4);

  const failures: [Partial<ToolProcessOptions> & { script?: string }, RegExp][] = [
    [{ cwd: "/no/such/folder" }, /ENOENT/],
    [{ script: "\0" }, /null bytes/],
  ];
  // The two fail in different ways: a missing folder is reported by an `error` event, while
  // `spawn` itself throws on a null byte. Both must end in the same kind of outcome.
  for (const [{ script = "", ...options }, reason] of failures) {
    const { exitCode, stderr, cancelled } = await run(script, options);
    assert.deepEqual([exitCode, cancelled], [1, false]);
    assert.match(stderr, reason);
  }
});
