import { fstatSync } from "node:fs";
import { Socket } from "node:net";
import { isatty } from "node:tty";
import { ORVANTA_HOST_PIPE_ENV, RUN_INTERRUPTED } from "@orvanta/shared/run-process";
import { forceExitLater, watchReader } from "orvanta/process";

/**
 * A terminal sends Ctrl+C to every process of the command, and `npx` may pass the same one on a few
 * milliseconds later. It must not count as the second signal, which would cost the run its report.
 */
const SAME_SIGNAL_MS = 200;

let startHearing: (() => void) | undefined;

/** Has Ctrl+C at a terminal abort the command from now on. Until then it ends the process at once. */
export function hearControlC(): void {
  startHearing?.();
  startHearing = undefined;
}

/**
 * Aborts the command on the first interrupt or termination signal, and ends the process when it
 * still runs five seconds later. A second signal of the same kind ends it at once.
 */
export function createProcessAbortController(): AbortController {
  const controller = new AbortController();
  const interrupt = () => {
    if (controller.signal.aborted) return;
    forceExitLater(130);
    controller.abort(new Error(RUN_INTERRUPTED));
  };
  for (const signal of ["SIGINT", "SIGTERM"]) {
    const handle = () => {
      interrupt();
      setTimeout(() => process.off(signal, handle), SAME_SIGNAL_MS).unref();
    };
    const hear = () => void process.on(signal, handle);
    if (signal === "SIGINT" && isatty(0)) startHearing = hear;
    else hear();
  }
  watchReader(interrupt);
  watchHost(interrupt);
  outliveTerminal();
  return controller;
}

/** Node.js forgets what `nohup` has told it: to go on when the terminal is closed. */
function outliveTerminal(): void {
  if (!fstatSync(1).isFile() || isatty(2)) return;
  const goOn = () => void process.on("SIGHUP", () => {});
  if (!isatty(0)) return goOn();
  if (process.platform !== "darwin") return;
  // There `nohup` leaves the terminal as input, and only what runs in the background can have been started with it.
  const { execFile } = process.getBuiltinModule("node:child_process");
  execFile("ps", ["-o", "stat=", "-p", String(process.pid)], (error, state) => {
    if (!error && !state.includes("+")) goOn();
  });
}

/** A desktop that was killed can't tell its runs, and its next start would run them a second time. */
function watchHost(onGone: () => void): void {
  const fd = process.env[ORVANTA_HOST_PIPE_ENV];
  if (!fd) return;
  // What this process starts has no such pipe.
  delete process.env[ORVANTA_HOST_PIPE_ENV];
  new Socket({ fd: Number(fd), writable: false }).on("close", onGone).resume().unref();
}
