import { fork } from "node:child_process";
import { accessSync } from "node:fs";
import { getCompileCacheDir } from "node:module";
import path from "node:path";
import type { IDisposable, IPty, IPtyForkOptions } from "@lydell/node-pty";
import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";

/** What the host needs of a shell's terminal. */
export type Terminal = Pick<
  IPty,
  "cols" | "rows" | "onData" | "onExit" | "write" | "resize" | "pause" | "resume" | "kill"
>;

type TerminalOptions = IPtyForkOptions & Pick<Terminal, "cols" | "rows">;
type TerminalExit = { exitCode: number; signal?: number };

/** What the process that holds a terminal is asked. It starts first. */
export type TerminalRequest =
  | { kind: "start"; shell: string; options: TerminalOptions }
  | { kind: "write"; data: string }
  | { kind: "resize"; columns: number; rows: number }
  | { kind: "pace"; isHalted: boolean };

export type TerminalAnswer =
  | { kind: "started" }
  | { kind: "failed"; reason: string }
  | { kind: "data"; data: string }
  | { kind: "exit"; exit: TerminalExit };

const PROGRAM = path.join(import.meta.dirname, "terminal-process.ts");

/** Starts a shell in a terminal that no other program can reach. */
export async function openTerminal(shell: string, options: TerminalOptions): Promise<Terminal> {
  if (process.platform === "linux") return openInProcess(shell, options);
  // Here programs inherit only what they are given.
  const { spawn } = await import("@lydell/node-pty");
  try {
    const terminal: IPty & WindowsReader = spawn(findProgram(shell), [], options);
    terminal.onExit(() => terminal._agent?._conoutSocketWorker?.dispose());
    return terminal;
  } catch (error) {
    throw explainRefusal(error as NodeJS.ErrnoException);
  }
}

/**
 * On Windows the package reads the shell in a thread, and ends that only with a shell that is killed. After one
 * that has ended by itself, the thread would keep the application from ending.
 */
interface WindowsReader {
  _agent?: { _conoutSocketWorker?: { dispose(): void } };
}

/** On Windows the package itself passes over the last folder of PATH. */
function findProgram(shell: string): string {
  const folders = process.env["PATH"]?.split(path.delimiter) ?? [];
  return folders.map((folder) => path.join(folder, shell)).find(isPresent) ?? shell;
}

/** A program from the Microsoft Store is a file that `existsSync` doesn't find. */
function isPresent(file: string): boolean {
  try {
    accessSync(file);
    return true;
  } catch {
    return false;
  }
}

/** Windows with Smart App Control refuses native modules that nobody has signed, and says only that it does. */
function explainRefusal(error: NodeJS.ErrnoException): Error {
  if (process.platform !== "win32" || error.code !== "ERR_DLOPEN_FAILED") return error;
  const orvantaI18n = { namespace: "desktop", key: "startFailedModuleRefused" } as const;
  return createOrvantaLocalizedError(error.message, { orvantaI18n });
}

function openInProcess(shell: string, options: TerminalOptions): Promise<Terminal> {
  const cache = getCompileCacheDir();
  const child = fork(PROGRAM, {
    execArgv: [],
    env: {
      ...process.env,
      NODE_OPTIONS: "",
      ...(cache && { NODE_COMPILE_CACHE: path.dirname(cache) }),
    },
    // What interrupts the host in the terminal that it was started from doesn't concern its shells.
    detached: true,
  });
  const ask = (request: TerminalRequest) => {
    if (child.connected) child.send(request);
  };
  let isHalted = true;
  const pace = () => ask({ kind: "pace", isHalted });
  const listen = (listener: (answer: TerminalAnswer) => void): IDisposable => {
    child.on("message", listener);
    return { dispose: () => child.off("message", listener) };
  };

  const { promise, resolve, reject } = Promise.withResolvers<Terminal>();
  let end: TerminalExit = { exitCode: 1 };
  child.on("error", reject);
  child.on("disconnect", () => reject(new Error("The process of the terminal has ended.")));
  listen((answer) => {
    if (answer.kind === "failed") reject(new Error(answer.reason));
    if (answer.kind === "exit") end = answer.exit;
    if (answer.kind !== "started") return;
    resolve({
      cols: options.cols,
      rows: options.rows,
      onData: (listener) =>
        listen((heard) => {
          if (heard.kind !== "data") return;
          listener(heard.data);
          // The next piece waits for this.
          pace();
        }),
      onExit(listener) {
        const tell = () => listener(end);
        child.on("disconnect", tell);
        return { dispose: () => child.off("disconnect", tell) };
      },
      write: (data) => ask({ kind: "write", data }),
      resize: (columns, rows) => ask({ kind: "resize", columns, rows }),
      pause() {
        isHalted = true;
        pace();
      },
      resume() {
        isHalted = false;
        pace();
      },
      kill: () => void child.kill(),
    });
  });
  ask({ kind: "start", shell, options });
  return promise;
}
