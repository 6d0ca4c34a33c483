import type { WorkspaceTarget } from "../local-projects/types.ts";

/** A shell as the page knows it. */
export interface TerminalSessionInfo {
  sessionId: string;
  target: WorkspaceTarget;
  /** The folder in which it started. */
  cwd: string;
  /** A path, or the name of a command. */
  shell: string;
  /** The last that it has printed, where it was running already. It is not told again. */
  earlierOutput?: string;
}

/** The shells of projects and folders. What is asked of one that has ended is ignored. */
export interface TerminalOperations {
  /** The target's one shell, in the given size; it is started when there is none. */
  createTerminalSession(
    target: WorkspaceTarget,
    columns: number,
    rows: number,
  ): Promise<TerminalSessionInfo>;
  writeTerminal(sessionId: string, data: string): Promise<void>;
  resizeTerminal(sessionId: string, columns: number, rows: number): Promise<void>;
  /** How much output the page has drawn since it last said so. A shell that is far ahead has to wait. */
  acknowledgeTerminalData(sessionId: string, length: number): Promise<void>;
  /** Its end is not announced. */
  killTerminal(sessionId: string): Promise<void>;
}

export interface TerminalEvents {
  onTerminalData: { sessionId: string; data: string };
  /** The shell has ended by itself; `signal` is what ended it, if anything did. */
  onTerminalExit: { sessionId: string; exitCode: number; signal?: number };
}
