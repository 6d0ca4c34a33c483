/*
 * Passes the page's terminal requests on to the session manager and returns what it returns. No
 * state is kept here: sessions live in the manager, and the session id ties later calls to the
 * shell they are meant for.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { TerminalOperations } from "./operations.ts";
import type { TerminalSessionManager } from "./terminal-sessions.ts";

export function createTerminalHandlers({
  terminals,
}: {
  terminals: TerminalSessionManager;
}): RoomHandlers<TerminalOperations> {
  return {
    createTerminalSession: (target, columns, rows) =>
      terminals.createSession(target, columns, rows),
    writeTerminal: (sessionId, data) => terminals.writeSession(sessionId, data),
    resizeTerminal: (sessionId, columns, rows) => terminals.resizeSession(sessionId, columns, rows),
    acknowledgeTerminalData: (sessionId, length) => terminals.noteDrawn(sessionId, length),
    killTerminal: (sessionId) => terminals.killSession(sessionId),
  };
}
