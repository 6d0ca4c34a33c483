/*
 * Passes the page's terminal calls on to the host's `terminals` with their arguments unchanged.
 * After `createTerminalSession`, the calls name their terminal by session id, so the sessions
 * themselves stay with the host.
 */
import type { HostHandlers } from "../bridge/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

export function createTerminalHandlers({ terminals }: DesktopHost) {
  return {
    createTerminalSession: (target, columns, rows) =>
      terminals.createSession(target, columns, rows),
    writeTerminal: (sessionId, data) => terminals.writeSession(sessionId, data),
    resizeTerminal: (sessionId, columns, rows) => terminals.resizeSession(sessionId, columns, rows),
    acknowledgeTerminalData: (sessionId, length) => terminals.noteDrawn(sessionId, length),
    killTerminal: (sessionId) => terminals.killSession(sessionId),
  } satisfies Partial<HostHandlers>;
}
