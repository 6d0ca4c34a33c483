/*
 * Starts real `orvanta` processes on small throwaway projects, interrupts them by signal, by key
 * press or by closing a pipe, and checks the exit code and what standard output still holds. A
 * project prints "ready", or just begins its output, and the test waits for that before it
 * interrupts, so that the signal meets running code. Exit code 1 means that the run ended by
 * itself with a failed or aborted report, 130 that it was ended from outside its own code.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { suite, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import {
  createProject,
  hasShell,
  interrupt,
  readResult,
  readRunOutput,
  startOrvanta,
  typeInTerminal,
} from "../../orvanta-process.testing.ts";

const SAY_READY = `console.log("ready");`;
/**
 * The interval keeps the event loop busy. With the bare promise Node.js would run out of work, and
 * the run would break down instead of waiting.
 */
const NEVER = `await new Promise(() => setInterval(() => {}, 1000));`;

suite("interrupting a run", { concurrency: true }, () => {
  test("the first signal ends the run with its report, also when it comes twice", async (t) => {
    if (process.platform === "win32") return t.skip("a signal ends a process at once");
    // The work goes on for 150 ms after the abort, and only then asks for a node. The run has to
    // refuse that node, or the report would not say "aborted".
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
    // This one arrives well within the 200 ms in which a repeated signal counts as the same. Were
    // the handler gone already, the system would end the process here without a report.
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

  // A chain of promises that settle at once never returns to the event loop, where Node.js
  // delivers signals. The run has to make that room between the steps itself.
  test("quick steps without end leave room for the signal, and for a report that can be read", async (t) => {
    const project = createProject(
      t,
      `${SAY_READY} while (true) await workflow.runNode(show, "again", context);`,
    );
    const child = startOrvanta(["json", project]);
    const result = readResult(child);
    await once(child.stdout, "data");
    await pause(200);
    interrupt(child);
    assert.equal(readRunOutput((await result).stdout).report.status, "aborted");
  });

  test("whoever interrupts a run gets its whole report, however slowly it reads", async (t) => {
    const project = createProject(
      t,
      `${SAY_READY}
      await new Promise((resolve) => {
        const waiting = setInterval(() => {}, 1000);
        context.abortSignal.onabort = () => resolve(clearInterval(waiting));
      });
      return { errCode: 0, errMessage: "", text: "x".repeat(1_000_000) };`,
    );
    const child = startOrvanta(["json", project]);
    let printed = "";
    for await (const chunk of child.stdout) {
      if (printed === "") {
        interrupt(child);
        // The reader rests for longer than the five seconds after which an interrupted process is
        // forced to end. A million characters don't fit into a pipe, so a forced exit would cut
        // the report off. The status is "success" because the workflow answers the abort with a
        // result of its own.
        await pause(5500);
      }
      printed += chunk;
    }
    assert.equal(readRunOutput(printed).report.status, "success");
  });

  test("a signal ends a process that still writes files", async (t) => {
    // Nobody awaits `write`, so the workflow's body returns at once and succeeds, while the
    // endless writing holds the process open. The second project argument arrives as `args[0]`,
    // the folder to write to.
    const project = createProject(
      t,
      `const { writeFile } = await import("node:fs/promises");
      const write = async () => { while (true) await writeFile(args[0] + "/file", "again"); };
      void write();`,
    );
    const child = startOrvanta(["json", project, project]);
    const result = readResult(child);
    await once(child.stdout, "data");
    await pause(1000);
    interrupt(child);
    const { exitCode, stdout } = await result;
    // The two values belong to different moments: the report was out before the signal, and the
    // exit code comes from the forced end after it.
    assert.deepEqual([exitCode, readRunOutput(stdout).report.status], [130, "success"]);
  });

  test("a run ends with the desktop that started it", async (t) => {
    const project = createProject(
      t,
      `${SAY_READY} await new Promise((_, reject) => {
        context.abortSignal.onabort = () => reject(new Error("over"));
        setInterval(() => {}, 1000);
      });`,
    );
    const child = startOrvanta(["json", project]);
    const result = readResult(child);
    await once(child.stdout, "data");
    // Closing this pipe is all that the run notices of a desktop that is gone. The message "over"
    // comes from the project's own abort handler, which proves that the closed pipe raised the
    // abort signal.
    child.stdio[3]!.destroy();
    assert.equal(readRunOutput((await result).stdout).report.result.data.errMessage, "over");
  });

  // The outside watcher starts after 500 ms. A loop that begins before keeps it from starting, and
  // Ctrl+C still has its default effect, so one press is enough. After a wait of 1000 ms the
  // watcher is there: the first press only starts its patience, and the second ends the process.
  for (const [when, work, presses] of [
    ["from the start hears Ctrl+C", "", 1],
    [
      "after a while hears the second Ctrl+C",
      "await new Promise((go) => setTimeout(go, 1000));",
      2,
    ],
  ] as const) {
    test(`a loop without end ${when}`, hasShell, async (t) => {
      const project = createProject(t, `${work} ${SAY_READY} while (true) {}`);
      let isReady = false;
      const { exitCode } = await typeInTerminal(`orvanta run ${project}`, {
        async onScreen(screen, press) {
          // The screen goes on showing "ready", so without the flag a later call would press the
          // keys again.
          if (!screen.includes("ready") || isReady) return;
          isReady = true;
          // Whoever hears it in the loop's place needs a moment to start.
          await pause(3000);
          for (let count = 0; count < presses; count += 1) {
            press("\x03");
            // Presses less than 200 ms apart would count as one.
            await pause(500);
          }
        },
      });
      assert.equal(exitCode, 130);
    });
  }

  test("a run that `nohup` has started outlives its terminal", hasShell, async (t) => {
    // The project sends itself the signal that a closing terminal would send, then waits long
    // enough for it to take effect. Without a handler it would end the process, and the exit code
    // would not be 0.
    const project = createProject(
      t,
      `process.kill(process.pid, "SIGHUP"); await new Promise((go) => setTimeout(go, 200));`,
    );
    // These redirections are what the run recognizes `nohup` by: output in a file, and neither
    // input nor errors at a terminal.
    const line = `orvanta run ${project} < /dev/null > ${project}/log 2>&1`;
    // Something must hold the terminal open.
    assert.equal((await typeInTerminal(`sh -c '${line}; exit $?'`)).exitCode, 0);
  });

  test("a run that ignores the signal is ended after five seconds", async (t) => {
    const child = startOrvanta(["json", createProject(t, SAY_READY + NEVER)]);
    const result = readResult(child);
    await once(child.stdout, "data");
    const startedAt = performance.now();
    interrupt(child);
    const { exitCode, stdout } = await result;
    // The text holds no report, since the forced end leaves no time for one.
    assert.deepEqual([exitCode, stdout], [130, "ready\n"]);
    // The limit lies 100 ms below the five seconds, as the two processes don't start their clocks
    // at the same moment.
    assert.ok(performance.now() - startedAt > 4900);
  });
});
