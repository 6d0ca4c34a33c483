import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";

/** The tool ends a run that ignores its interruption after five seconds; one that loops never hears of it. */
const KILL_DELAY_MS = 8000;

export interface ToolProcessOptions {
  cwd: string;
  env: NodeJS.ProcessEnv;
  /** Written to standard input, which is closed otherwise. */
  input?: string;
  /** Ends the process. */
  signal?: AbortSignal;
  /** Reads standard output as it comes; the outcome has none of it then. */
  onOutput?(chunk: Buffer): void;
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
  { cwd, env, input, signal, onOutput }: ToolProcessOptions,
): Promise<ToolOutcome> {
  const stdout: Buffer[] = [];
  const stderr: Buffer[] = [];
  const createOutcome = (exitCode: number, cancelled = false, reason = ""): ToolOutcome => ({
    exitCode,
    stdout: Buffer.concat(stdout).toString(),
    stderr: Buffer.concat(stderr).toString() + reason,
    cancelled,
  });

  let end = (): void => {};
  try {
    const child = spawn(program, args, {
      cwd,
      env,
      stdio: [input === undefined ? "ignore" : "pipe", "pipe", "pipe"],
      windowsHide: true,
    });
    child.stdout!.on("data", onOutput ?? ((chunk: Buffer) => stdout.push(chunk)));
    child.stderr!.on("data", (chunk: Buffer) => stderr.push(chunk));
    child.stdin?.on("error", () => {
      // It has ended without reading its input; what it says about that is in its outcome.
    });
    child.stdin?.end(input);

    let cancelled = false;
    child.once("exit", () => (cancelled = signal?.aborted ?? false));
    end = () => endProcess(child);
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

function endProcess(child: ChildProcess): void {
  child.kill("SIGTERM");
  const timer = setTimeout(() => {
    child.kill("SIGKILL");
    // What the process has started itself may still hold these open.
    child.stdout?.destroy();
    child.stderr?.destroy();
  }, KILL_DELAY_MS);
  child.once("close", () => clearTimeout(timer));
}
