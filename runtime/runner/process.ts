/** What a process that runs a project's code owes to whoever started it: an end, and one that is told. */
import type { ChildProcess } from "node:child_process";
import { subscribe } from "node:diagnostics_channel";
import { once } from "node:events";
import { Writable } from "node:stream";

const FORCED_EXIT_DELAY_MS = 5000;

const MAX_UNREAD_BYTES = 16 * 1024 * 1024;

/** For what the project's code began without waiting for it, such as a last write to a file. */
const LAST_WORK_MS = 500;

/** Whether the process has said everything; what fails now no longer changes how it ends. */
let isAnswered = false;

let forcedExit: NodeJS.Timeout | undefined;

/** Ends the process if it has no answer some time from now; the wait alone keeps none alive. */
export function forceExitLater(exitCode: number): void {
  if (isAnswered) return;
  forcedExit ??= setTimeout(() => process.exit(exitCode), FORCED_EXIT_DELAY_MS).unref();
}

/**
 * Ends the process soon after its output has reached the reader, whatever the project's code has left
 * open: a timer, a server, a connection.
 */
export async function exitWhenRead(exitCode: number): Promise<void> {
  isAnswered = true;
  // Whoever has interrupted the run gets its whole report, however long that takes to write.
  clearTimeout(forcedExit);
  process.exitCode = exitCode;
  await Promise.all([process.stdout, process.stderr].map(waitUntilRead));
  setTimeout(() => process.exit(exitCode), LAST_WORK_MS).unref();
}

function waitUntilRead(stream: NodeJS.WriteStream): Promise<void> {
  return new Promise((resolve) => {
    // There may be no reader any more.
    stream.once("error", () => resolve());
    // The stream's own method may have been replaced.
    Writable.prototype.write.call(stream, "", "utf8", () => resolve());
  });
}

let reading: Promise<void> | undefined;

/**
 * Something to wait for when the reader of standard output is far behind. A run may go on while it is busy,
 * but must neither fill the memory nor keep a report waiting behind all that.
 */
export function waitForReader(): Promise<void> | undefined {
  if (process.stdout.writableLength <= MAX_UNREAD_BYTES) return undefined;
  const goOn = () => void (reading = undefined);
  // A reader that is gone ends the run by itself.
  return (reading ??= once(process.stdout, "drain").then(goOn, goOn));
}

/**
 * Keeps watch while a project's code runs. Its child processes end with this one, and the answer fails
 * with what would end the process without a word to whoever reads its output: an error that the code let
 * go by, or a wait for something that can no longer happen.
 */
export function superviseProcess(): Promise<never> {
  takeChildProcessesAlong();
  let hasFailed = false;
  return new Promise((_, reject) => {
    process.once("beforeExit", () => {
      if (isAnswered) return;
      reject(new Error("The workflow waits for something that can no longer happen."));
    });
    process.on("uncaughtException", (error) => {
      if (hasFailed || isAnswered) {
        console.error("[workflow] Nobody caught this error:", error);
        return;
      }
      hasFailed = true;
      process.exitCode = 1;
      forceExitLater(1);
      reject(error);
    });
  });
}

function takeChildProcessesAlong(): void {
  const children = new Set<ChildProcess>();
  subscribe("tracing:child_process.spawn:start", (message) => {
    const { process: child, options } = message as {
      process: ChildProcess;
      options: { detached?: boolean };
    };
    // Whoever detaches a process means it to stay.
    if (options.detached) return;
    children.add(child);
    child.once("exit", () => children.delete(child));
  });
  process.once("exit", () => {
    // One that could not be started has no id.
    const pids = Array.from(children).flatMap(({ pid }) => pid ?? []);
    if (pids.length > 0) endProcesses(pids);
  });
}

/** Ends processes with all that they have started: a shell that ends leaves its command running. */
function endProcesses(pids: number[]): void {
  const { spawnSync } = process.getBuiltinModule("node:child_process");
  if (process.platform === "win32") {
    const options = pids.flatMap((pid) => ["/PID", String(pid)]);
    if (!spawnSync("taskkill", ["/T", "/F", ...options], { windowsHide: true }).error) return;
  }
  // Where there is no such program, the processes themselves end all the same.
  const { stdout } = spawnSync("ps", ["-A", "-o", "pid=", "-o", "ppid="], { encoding: "utf8" });
  const running = (stdout ?? "").split("\n").map((line) => line.trim().split(/\s+/).map(Number));
  const family = new Set(pids);
  for (const parent of family) {
    for (const [pid, parentPid] of running) if (parentPid === parent) family.add(pid!);
  }
  for (const pid of family) {
    try {
      process.kill(pid);
    } catch {
      // It has just ended by itself.
    }
  }
}
