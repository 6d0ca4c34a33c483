import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { LONGEST_REPORT_LENGTH, ORVANTA_HOST_PIPE_ENV } from "@orvanta/shared/run-process";
import { OutputEnd } from "./output-end.ts";

/** The tool ends a run that ignores its interruption after five seconds; one that loops never hears of it. */
const KILL_DELAY_MS = 8000;

/** What a process leaves behind gets this long to end politely. */
const LEFTOVER_DELAY_MS = 1000;

export interface ToolProcessOptions {
  cwd: string;
  env: NodeJS.ProcessEnv;
  /** Written to standard input, which is closed otherwise. */
  input?: string;
  /** Ends the process. */
  signal?: AbortSignal;
  /** Whether it watches the pipe that it shares with the application, and ends when that closes. */
  watchesHost?: boolean;
  /** Reads standard output as it comes; the outcome has none of it then. */
  onOutput?(chunk: Buffer): void;
  /** Collects standard error, for whoever reads it before the end. */
  stderr?: OutputEnd;
}

export interface ToolOutcome {
  /** 1 when the process could not be started, or was ended by a signal. */
  exitCode: number;
  stdout: string;
  /** Ends with the reason when the process could not be started. */
  stderr: string;
  /** Whether the process was told to end while it ran. */
  cancelled: boolean;
}

/** Runs a program to its end. It never fails: one that can't be started is an outcome, too. */
export async function runToolProcess(
  program: string,
  args: string[],
  {
    cwd,
    env,
    input,
    signal,
    watchesHost = false,
    onOutput,
    stderr = new OutputEnd(),
  }: ToolProcessOptions,
): Promise<ToolOutcome> {
  const stdout = new OutputEnd(LONGEST_REPORT_LENGTH);
  const createOutcome = (exitCode: number, cancelled = false, reason = ""): ToolOutcome => ({
    exitCode,
    stdout: stdout.toString(),
    stderr: stderr.toString() + reason,
    cancelled,
  });

  let end = (): void => {};
  try {
    const child = spawn(program, args, {
      cwd,
      env: { ...env, [ORVANTA_HOST_PIPE_ENV]: "3" },
      stdio: [input === undefined ? "ignore" : "pipe", "pipe", "pipe", "pipe"],
      // A process group of its own, which can be ended as a whole.
      detached: process.platform !== "win32",
      windowsHide: true,
    });
    if (onOutput) child.stdout!.on("data", onOutput);
    else child.stdout!.setEncoding("utf8").on("data", (text: string) => stdout.add(text));
    child.stderr!.setEncoding("utf8").on("data", (text: string) => stderr.add(text));
    child.stdin?.on("error", () => {
      // It has ended without reading its input; what it says about that is in its outcome.
    });
    child.stdin?.end(input);

    let cancelled = false;
    child.once("exit", () => {
      cancelled = signal?.aborted ?? false;
      endLeftovers(child);
    });
    end = () => endProcess(child, watchesHost);
    if (signal?.aborted) end();
    signal?.addEventListener("abort", end);
    const [exitCode] = await once(child, "close");
    return createOutcome(exitCode ?? 1, cancelled);
  } catch (error) {
    return createOutcome(1, false, (error as Error).message);
  } finally {
    signal?.removeEventListener("abort", end);
  }
}

function endProcess(child: ChildProcess, watchesHost: boolean): void {
  // On Windows a signal is never polite: it costs a run its report.
  if (process.platform === "win32" && watchesHost) child.stdio[3]!.destroy();
  else child.kill("SIGTERM");
  const timer = setTimeout(() => signalGroup(child, "SIGKILL"), KILL_DELAY_MS);
  child.once("exit", () => clearTimeout(timer));
}

/** Ends what a process that has ended itself had started, and waits for its output no longer. */
function endLeftovers(child: ChildProcess): void {
  const hasLeftovers = signalGroup(child, "SIGTERM");
  const timer = setTimeout(() => {
    if (hasLeftovers) signalGroup(child, "SIGKILL");
    // One more turn reads what has arrived, also when the application was busy until now.
    setImmediate(() => child.stdio.forEach((stream) => stream?.destroy()));
  }, LEFTOVER_DELAY_MS);
  if (!hasLeftovers) child.once("close", () => clearTimeout(timer));
}

/** Answers whether there was anything to hear the signal. */
function signalGroup(child: ChildProcess, signal: NodeJS.Signals): boolean {
  if (process.platform === "win32") return endTree(child);
  try {
    return process.kill(-child.pid!, signal);
  } catch {
    return false;
  }
}

/** Windows has no process groups, and tells what a process has started only while that lives. */
function endTree(child: ChildProcess): boolean {
  if (child.exitCode !== null || child.signalCode !== null) return false;
  const args = ["/T", "/F", "/PID", String(child.pid)];
  spawn("taskkill", args, { stdio: "ignore", windowsHide: true }).once("error", () => child.kill());
  return true;
}
