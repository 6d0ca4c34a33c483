/** What a process that runs a project's code owes to whoever started it: an end, and one that is told. */
import type { ChildProcess } from "node:child_process";
import { subscribe } from "node:diagnostics_channel";
import { once } from "node:events";
import { fstatSync, writeFileSync } from "node:fs";
import { Writable } from "node:stream";
import type { Worker } from "node:worker_threads";
import { i18n } from "@orvanta/shared/i18n";
import {
  areAnswersDue,
  listOpenRequests,
  noteUsedConnections,
  watchRequests,
} from "./open-requests.ts";

const FORCED_EXIT_DELAY_MS = 5000;

const MAX_UNREAD_BYTES = 16 * 1024 * 1024;

/** For what the project's code began without waiting for it, such as a last write to a file. */
const LAST_WORK_MS = 500;

/** For a file that a library writes piece by piece with `setImmediate`; a loop of that may also never end. */
const PIECEMEAL_WORK_MS = 30_000;

/** Whether the process has said everything; what fails now is too late for it. */
let isAnswered = false;

/** Whether all that has reached the reader. */
let isRead = false;

let forcedExit: NodeJS.Timeout | undefined;

/** Those that the project's code has started and that still run. */
const threads = new Set<Worker>();

/** The same of other programs, but for those that are meant to stay. */
const children = new Set<ChildProcess>();

/**
 * Ends the process if it has no answer some time from now; the wait alone keeps none alive. One that has
 * answered ends at once.
 */
export function forceExitLater(exitCode: number): void {
  if (isRead) process.exit(exitCode);
  forcedExit ??= setTimeout(() => {
    // Whoever has interrupted the run gets its whole report, however long that takes to write.
    if (!isAnswered) process.exit(exitCode);
  }, FORCED_EXIT_DELAY_MS).unref();
}

/**
 * Ends the process soon after its output has reached the reader, whatever the project's code has left
 * open: a timer, a server, a connection, a thread. Only files are written to their end, and requests that a
 * successful run has sent get their answers.
 */
export async function exitWhenRead(exitCode: number): Promise<void> {
  isAnswered = true;
  process.exitCode = exitCode;
  await Promise.all([process.stdout, process.stderr].map(waitUntilRead));
  isRead = true;
  const readAt = performance.now();
  noteUsedConnections();
  const ending = setInterval(() => {
    if (forcedExit) process.exit();
    if (exitCode === 0 && areAnswersDue(readAt)) return;
    if (hasOnlyFilesOpen(performance.now() - readAt)) return;
    clearInterval(ending);
    void tellLeftWork(exitCode).then(() => process.exit());
  }, LAST_WORK_MS).unref();
}

/** Names what ends with the process, and what somebody may have forgotten to wait for. */
async function tellLeftWork(exitCode: number): Promise<void> {
  if (exitCode !== 0) return;
  const { count, servers } = listOpenRequests();
  if (count > 0) {
    const list = servers.join(i18n.t("listSeparator"));
    process.stderr.write(`${i18n.t("requestsCutOff", { ns: "cli", count, servers: list })}\n`);
  }
  // One that was let go by `unref`, or told to end, was not forgotten.
  const areForgotten = Array.from(children).some(({ killed }) => !killed);
  if (areForgotten && process.getActiveResourcesInfo().includes("ProcessWrap")) {
    process.stderr.write(`${i18n.t("programsEnded", { ns: "cli" })}\n`);
  }
  await waitUntilRead(process.stderr);
}

/** Tells that nobody waits for the answer any more, as behind `| head`. */
export function watchReader(onGone: () => void): void {
  process.stdout.on("error", (error) => {
    if (!isAnswered && isReaderGone(error)) onGone();
  });
}

/** Windows has a name of its own for it. */
function isReaderGone({ code }: NodeJS.ErrnoException): boolean {
  return code === "EPIPE" || code === "EOF";
}

/** Has the process end with 1 when its output can't be written, as on a full disk. */
export function watchOutput(tellFailure: (reason: string) => void): void {
  const { stdout } = process;
  if (fstatSync(stdout.fd).isFile()) {
    // Node.js itself takes a text for written when the disk had room for its beginning.
    stdout._write = (chunk, _encoding, callback) => {
      try {
        writeFileSync(stdout.fd, chunk);
        callback();
      } catch (error) {
        callback(error as Error);
      }
    };
  }
  // There is nobody left to tell.
  process.stderr.on("error", () => {});
  let hasFailed = false;
  stdout.on("error", (error) => {
    if (hasFailed || isReaderGone(error)) return;
    hasFailed = true;
    process.once("exit", () => void (process.exitCode = 1));
    tellFailure(error.message);
  });
}

/**
 * Whether the process lives on for files only. Timers, servers and connections could keep it for ever; work on
 * data, such as compressing it, isn't listed.
 */
function hasOnlyFilesOpen(waitedMs: number): boolean {
  // These are always open.
  for (const stream of [process.stdin, process.stdout, process.stderr]) stream.unref?.();
  // Threads aren't listed, and one that waits for messages would keep the process for ever.
  for (const thread of threads) thread.unref();
  return process
    .getActiveResourcesInfo()
    .every((name) =>
      name === "Immediate"
        ? waitedMs < PIECEMEAL_WORK_MS
        : /^(FSReq|FileHandle|CloseReq)/.test(name),
    );
}

function waitUntilRead(stream: NodeJS.WriteStream): Promise<void> | undefined {
  // The project's code may have ended it.
  if (!stream.writable) return undefined;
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
 * go by, or a wait for something that can no longer happen. Where the code ends the process itself and the
 * reader is owed an answer, that is no success.
 */
export function superviseProcess(options: {
  owesAnswer: boolean;
  /** What a run has begun counts, also where nobody waits for it. */
  isRun?: boolean;
}): Promise<never> {
  const { owesAnswer, isRun } = options;
  takeChildProcessesAlong();
  if (isRun) watchRequests();
  process.on("worker", (thread) => {
    threads.add(thread);
    thread.once("exit", () => threads.delete(thread));
  });
  process.once("exit", () => {
    if (owesAnswer && !isRead) process.exitCode ||= 1;
  });
  let hasFailed = false;
  return new Promise((_, reject) => {
    process.once("beforeExit", () => {
      if (isAnswered) return;
      reject(new Error("The workflow waits for something that can no longer happen."));
    });
    process.on("uncaughtException", (error) => {
      if (hasFailed || isAnswered) {
        console.error("[workflow] Nobody caught this error:", error);
        process.exitCode = 1;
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
