/** Shells in the folders of projects, for the page's terminal. */
export { createTerminalHandlers } from "./handlers.ts";
export type * from "./operations.ts";
export { TerminalSessionManager } from "./terminal-sessions.ts";
