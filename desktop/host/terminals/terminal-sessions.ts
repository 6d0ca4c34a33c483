import { randomUUID } from "node:crypto";
import {
  isSameWorkspaceTarget,
  listRegisteredLocalProjects,
  listRegisteredLocalWorkspaceFolders,
  resolveLocalWorkspaceTarget,
  type WorkspaceTarget,
} from "../local-projects/index.ts";
import { chooseShell } from "./choose-shell.ts";
import { openTerminal } from "./open-terminal.ts";
import type { TerminalEvents, TerminalSessionInfo } from "./operations.ts";
import { createTerminalEnv, TERMINAL_TYPE } from "./terminal-env.ts";
import { TerminalShell, type TerminalSize } from "./terminal-shell.ts";

const DEFAULT_COLUMNS = 100;
const DEFAULT_ROWS = 24;
const FEWEST = 2;

type TerminalListener = {
  [Event in keyof TerminalEvents]: (payload: TerminalEvents[Event]) => void;
};

interface TerminalSession {
  target: WorkspaceTarget;
  folderPath: string;
  /** Settles when the shell runs. Whoever asks for the target meanwhile waits for the same one. */
  started: Promise<TerminalSessionInfo>;
  shell?: TerminalShell;
}

/** Every shell that runs for the page: at most one in each folder, which may be listed as a project as well. */
export class TerminalSessionManager {
  readonly #env: NodeJS.ProcessEnv;
  /** Holds the application's own commands. */
  readonly #toolFolder: string;
  readonly #listener: TerminalListener;
  readonly #sessions = new Map<string, TerminalSession>();

  constructor(env: NodeJS.ProcessEnv, toolFolder: string, listener: TerminalListener) {
    this.#env = env;
    this.#toolFolder = toolFolder;
    this.#listener = listener;
  }

  async createSession(
    target: WorkspaceTarget,
    columns: number,
    rows: number,
  ): Promise<TerminalSessionInfo> {
    const size = normalizeSize(columns, rows);
    let running = this.#find((session) => isSameWorkspaceTarget(session.target, target));
    if (!running) {
      const { folderPath } = await resolveLocalWorkspaceTarget(target);
      running = this.#find((session) => session.folderPath === folderPath);
      if (!running) return this.#start(target, folderPath, size);
    }
    const info = await running.started;
    return { ...info, earlierOutput: running.shell?.show(size) };
  }

  writeSession(sessionId: string, data: string): void {
    this.#sessions.get(sessionId)?.shell?.write(data);
  }

  resizeSession(sessionId: string, columns: number, rows: number): void {
    this.#sessions.get(sessionId)?.shell?.resize(normalizeSize(columns, rows));
  }

  noteDrawn(sessionId: string, length: number): void {
    this.#sessions.get(sessionId)?.shell?.noteDrawn(length);
  }

  killSession(sessionId: string): void {
    const session = this.#sessions.get(sessionId);
    this.#sessions.delete(sessionId);
    session?.shell?.kill();
  }

  /** After a project or folder has left the list. The page may not know that a shell runs there. */
  async killUnlisted(): Promise<void> {
    const projects = await listRegisteredLocalProjects();
    const folders = await listRegisteredLocalWorkspaceFolders();
    const listed = [...projects, ...folders.filter(({ removedAt }) => removedAt === undefined)];
    for (const [sessionId, { folderPath }] of this.#sessions) {
      if (!listed.some((entry) => entry.folderPath === folderPath)) this.killSession(sessionId);
    }
  }

  killAll(): void {
    for (const sessionId of [...this.#sessions.keys()]) this.killSession(sessionId);
  }

  /** For a page that has ended, or begins anew. The shells go on. */
  leavePage(): void {
    for (const { shell } of this.#sessions.values()) shell?.hide();
  }

  #find(isWanted: (session: TerminalSession) => boolean): TerminalSession | undefined {
    return [...this.#sessions.values()].find(isWanted);
  }

  async #start(
    target: WorkspaceTarget,
    folderPath: string,
    size: TerminalSize,
  ): Promise<TerminalSessionInfo> {
    const sessionId = randomUUID();
    const started = this.#openShell(sessionId, target, folderPath, size);
    this.#sessions.set(sessionId, { target, folderPath, started });
    try {
      return await started;
    } catch (error) {
      this.#sessions.delete(sessionId);
      throw error;
    }
  }

  async #openShell(
    sessionId: string,
    target: WorkspaceTarget,
    cwd: string,
    { columns, rows }: TerminalSize,
  ): Promise<TerminalSessionInfo> {
    const shell = await chooseShell(this.#env);
    const terminal = await openTerminal(shell, {
      name: TERMINAL_TYPE,
      cols: columns,
      rows,
      cwd,
      env: createTerminalEnv(this.#env, this.#toolFolder),
    });
    const session = this.#sessions.get(sessionId);
    if (!session) {
      terminal.kill();
      throw new Error("The application ends.");
    }
    session.shell = new TerminalShell(terminal, {
      onData: (data) => this.#listener.onTerminalData({ sessionId, data }),
      onExit: (exit) => {
        this.#sessions.delete(sessionId);
        this.#listener.onTerminalExit({ sessionId, ...exit });
      },
    });
    return { sessionId, target, cwd, shell };
  }
}

function normalizeSize(columns: number, rows: number): TerminalSize {
  const normalize = (value: number, standard: number) =>
    Number.isFinite(value) ? Math.max(FEWEST, Math.round(value)) : standard;
  return {
    columns: normalize(columns, DEFAULT_COLUMNS),
    rows: normalize(rows, DEFAULT_ROWS),
  };
}
