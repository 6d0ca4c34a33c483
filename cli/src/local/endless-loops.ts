/**
 * Ends a run that hears no Ctrl+C because its code never pauses, as in `while (true) {}`.
 *
 * Signals reach only the main thread, and that only between two steps of its code. So another thread
 * watches a small process, which the terminal interrupts together with this one.
 */
import type { Worker } from "node:worker_threads";
import { hearControlC } from "./interrupts.ts";

/** Short runs are over by then; a thread would take a good part of their time. */
const START_DELAY_MS = 500;

/**
 * Ends the process as `forceExitLater` would, until it is stopped: five seconds after the first Ctrl+C.
 * Until the thread starts nobody handles Ctrl+C, so that it ends the process at once, as the system does
 * by itself. A loop that begins before never lets the thread start, and ends like that whenever it comes.
 */
export function watchInterruptsFromOutside(): { stop(): void } {
  let watcher: Worker | undefined;
  const start = setTimeout(() => {
    watcher = startWatcher();
    hearControlC();
  }, START_DELAY_MS);
  start.unref();
  return {
    stop() {
      clearTimeout(start);
      // What is still to be written reaches its reader.
      hearControlC();
      void watcher?.terminate();
    },
  };
}

function startWatcher(): Worker {
  const threads = process.getBuiltinModule("node:worker_threads");
  // A text goes into every bundle; a file of its own would have to be found there.
  const watcher = new threads.Worker(`(${watchInterrupts})()`, {
    eval: true,
    env: threads.SHARE_ENV,
  });
  // Whatever keeps it from watching must not end the run.
  watcher.on("error", () => {});
  watcher.unref();
  return watcher;
}

/** Runs in the other thread, where nothing else of this file exists. */
function watchInterrupts(): void {
  const PATIENCE_MS = 5200;
  /** How the same Ctrl+C may come twice. */
  const SAME_SIGNAL_MS = 200;
  const CONTROL_C_EXIT = 0xc000013a;
  let interruptedAt = 0;

  waitForInterrupt();

  function waitForInterrupt(): void {
    const { spawn } = process.getBuiltinModule("node:child_process");
    // Either reads its input until that ends, which it does with this process.
    const reader = spawn(process.platform === "win32" ? "sort" : "cat", {
      stdio: ["pipe", "ignore", "ignore"],
    });
    // Without such a program an endless loop stays one.
    reader.on("error", () => {});
    reader.on("exit", (exitCode, signal) => {
      if (signal !== "SIGINT" && exitCode !== CONTROL_C_EXIT) return;
      const now = Date.now();
      if (interruptedAt === 0) {
        interruptedAt = now;
        setTimeout(endProcess, PATIENCE_MS);
      } else if (now - interruptedAt > SAME_SIGNAL_MS) {
        endProcess();
      }
      waitForInterrupt();
    });
  }

  /** From here `process.exit` would end only this thread. A program for WASI ends the whole process. */
  function endProcess(): void {
    const { WASI } = process.getBuiltinModule("node:wasi");
    const wasi = new WASI({ version: "preview1", returnOnExit: false });
    // (module
    //   (import "wasi_snapshot_preview1" "proc_exit" (func $exit (param i32)))
    //   (memory (export "memory") 1)
    //   (func (export "_start") (call $exit (i32.const 130))))
    const program = Buffer.from(
      "AGFzbQEAAAABCAJgAX8AYAAAAiQBFndhc2lfc25hcHNob3RfcHJldmlldzEJcHJvY19leGl0AAADAgEBBQMBAAEHEwIGbWVtb3J5AgAGX3N0YXJ0AAEKCQEHAEGCARAACw==",
      "base64",
    );
    const module = new WebAssembly.Module(program);
    wasi.start(new WebAssembly.Instance(module, wasi.getImportObject() as WebAssembly.Imports));
  }
}
