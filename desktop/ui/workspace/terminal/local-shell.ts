import { translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";
import type { TerminalSessionInfo } from "../../../host/terminals/operations.ts";
import type { Shell, ShellListener, TerminalSize } from "./shell.ts";

/** So much is drawn before the host hears of it, which otherwise would hear of every line. */
const DRAWN_STEP = 5_000;

/** By folder, who has asked for its shell last. */
const lastOpenings = new Map<string, ShellListener>();

/** The shell in a folder of this machine. */
export function openLocalShell(
  { target, folderPath }: { target: WorkspaceTarget; folderPath: string },
  size: TerminalSize,
  listener: ShellListener,
): Shell {
  const { orvantaDesktop: host } = window;
  let sessionId: string | undefined;
  let isClosed = false;
  let drawn = 0;

  async function show(text: string): Promise<void> {
    await listener.onOutput(text);
    drawn += text.length;
    if (drawn < DRAWN_STEP || sessionId === undefined) return;
    void host.acknowledgeTerminalData(sessionId, drawn);
    drawn = 0;
  }

  /** What shells have said before the answer tells which is this one: on a busy machine they may be faster. */
  let early: { id: string; tell(): void }[] | undefined = [];

  function hear(id: string, tell: () => void): void {
    if (id === sessionId) tell();
    else early?.push({ id, tell });
  }

  const subscriptions = [
    host.onTerminalData((output) => hear(output.sessionId, () => void show(output.data))),
    host.onTerminalExit((end) =>
      hear(end.sessionId, () => {
        sessionId = undefined;
        listener.onExit(end);
      }),
    ),
  ];

  function begin(session: TerminalSessionInfo): void {
    sessionId = session.sessionId;
    listener.onReady(session);
    // A shell that ran already comes with all that it has said.
    const missed = session.earlierOutput === undefined ? early! : [];
    early = undefined;
    for (const { id, tell } of missed) if (id === session.sessionId) tell();
  }

  async function open(): Promise<void> {
    lastOpenings.set(folderPath, listener);
    try {
      const session = await host.createTerminalSession(target, size.columns, size.rows);
      if (!isClosed) begin(session);
      else if (lastOpenings.get(folderPath) === listener) {
        // Whoever has asked for the same folder since then has got this very shell.
        void host.killTerminal(session.sessionId);
      }
    } catch (error) {
      early = undefined;
      if (!isClosed) listener.onFailure(translateOrvantaError(error));
    }
  }

  void open();
  return {
    write(input) {
      if (sessionId !== undefined) void host.writeTerminal(sessionId, input);
    },
    resize({ columns, rows }) {
      if (sessionId !== undefined) void host.resizeTerminal(sessionId, columns, rows);
    },
    close() {
      isClosed = true;
      for (const unsubscribe of subscriptions) unsubscribe();
      if (sessionId !== undefined) void host.killTerminal(sessionId);
    },
  };
}
