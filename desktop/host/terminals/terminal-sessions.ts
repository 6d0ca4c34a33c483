/*
 * Opens shells in the folders of projects and workspace folders and hands what they print to one
 * listener. A request first looks for a session with the same target, then, once the folder is
 * known, for one in the same folder; whoever finds one waits for it and gets its earlier output.
 * Sessions enter the map before their shell exists and share one promise, so requests that come
 * meanwhile join in. Removing the entry is what ends a session, even one still opening, and later
 * calls with its id do nothing.
 */
import { randomUUID } from "node:crypto";
import { linkOwnPackages } from "@orvanta/shared/project-package/folder";
import {
  isSameProject,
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
  /** Once it is known. */
  folderPath?: string;
  /** Settles when the shell runs. Whoever asks for the target meanwhile waits for the same one. */
  started: Promise<TerminalSessionInfo>;
  /**
   * Missing until the terminal is open; input and sizes that arrive before that are dropped.
   */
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
    const running = this.#find((session) => isSameWorkspaceTarget(session.target, target));
    return running ? this.#show(running, size) : this.#start(target, size);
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

  /**
   * The entry goes first, so a shell that is still opening finds itself unwanted and ends its
   * terminal. One that runs is cut off from the listener, and its exit is not reported.
   */
  killSession(sessionId: string): void {
    const session = this.#sessions.get(sessionId);
    this.#sessions.delete(sessionId);
    session?.shell?.kill();
  }

  /** After a project or folder has left the list. The page may not know that a shell runs there. */
  async killUnlisted(): Promise<void> {
    const projects = await listRegisteredLocalProjects();
    const folders = (await listRegisteredLocalWorkspaceFolders()).filter(
      ({ removedAt }) => removedAt === undefined,
    );
    // A shell stays if its folder is in either list, whichever kind of target opened it, or if its
    // own target is.
    const isListed = ({ target, folderPath }: TerminalSession) =>
      [...projects, ...folders].some((entry) => entry.folderPath === folderPath) ||
      // The folder may have been moved since.
      (target.kind === "project"
        ? projects.some(({ id }) => isSameProject(id, target.projectId))
        : folders.some(({ id }) => id === target.folderId));
    for (const [sessionId, session] of this.#sessions) {
      if (!isListed(session)) this.killSession(sessionId);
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

  async #show(session: TerminalSession, size: TerminalSize): Promise<TerminalSessionInfo> {
    const info = await session.started;
    // Looked up by the id in the answer, since the session waited for may have given way to
    // another in the same folder. If the shell has ended meanwhile, there is no earlier output.
    const { shell } = this.#sessions.get(info.sessionId) ?? {};
    return { ...info, earlierOutput: shell?.show(size) };
  }

  async #start(target: WorkspaceTarget, size: TerminalSize): Promise<TerminalSessionInfo> {
    const sessionId = randomUUID();
    const started = this.#openShell(sessionId, target, size);
    // `#openShell` has run just up to its first await, so it finds this entry when it goes on. An
    // await before this line would let a second request for the target open another shell.
    this.#sessions.set(sessionId, { target, started });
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
    size: TerminalSize,
  ): Promise<TerminalSessionInfo> {
    const { folderPath: cwd } = await resolveLocalWorkspaceTarget(target);
    // Its own entry has no folder path yet and can't match. No await may come between this search
    // and setting the path, or two targets with one folder could both find nothing.
    const running = this.#find(({ folderPath }) => folderPath === cwd);
    if (running) {
      this.#sessions.delete(sessionId);
      return this.#show(running, size);
    }
    const opening = this.#sessions.get(sessionId);
    if (opening) opening.folderPath = cwd;
    linkOwnPackages(cwd); // So that npm installs the others here.
    const shell = await chooseShell(this.#env);
    const terminal = await openTerminal(shell, {
      name: TERMINAL_TYPE,
      cols: size.columns,
      rows: size.rows,
      cwd,
      env: createTerminalEnv(this.#env, this.#toolFolder),
    });
    // Asked again, because the session may have been killed while the terminal opened. The error
    // then rejects `started` for whoever waits.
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

/**
 * NaN columns give 100, 80.6 gives 81, and 0 or 1.4 gives 2.
 */
function normalizeSize(columns: number, rows: number): TerminalSize {
  const normalize = (value: number, standard: number) =>
    Number.isFinite(value) ? Math.max(FEWEST, Math.round(value)) : standard;
  return {
    columns: normalize(columns, DEFAULT_COLUMNS),
    rows: normalize(rows, DEFAULT_ROWS),
  };
}
