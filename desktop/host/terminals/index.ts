/** Shells in the folders of projects, for the page's terminal. */
export type * from "./operations.ts";
export { TerminalSessionManager } from "./terminal-sessions.ts";
