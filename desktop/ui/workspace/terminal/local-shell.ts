import type { WorkspaceTarget } from "../../../host/local-projects/types.ts";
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

  const subscriptions = [
    host.onTerminalData((output) => {
      if (output.sessionId === sessionId) void show(output.data);
    }),
    host.onTerminalExit((end) => {
      if (end.sessionId !== sessionId) return;
      sessionId = undefined;
      listener.onExit(end);
    }),
  ];

  async function open(): Promise<void> {
    lastOpenings.set(folderPath, listener);
    try {
      const session = await host.createTerminalSession(target, size.columns, size.rows);
      if (!isClosed) {
        sessionId = session.sessionId;
        listener.onReady(session);
      } else if (lastOpenings.get(folderPath) === listener) {
        // Whoever has asked for the same folder since then has got this very shell.
        void host.killTerminal(session.sessionId);
      }
    } catch (error) {
      if (!isClosed) listener.onFailure((error as Error).message);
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
