import { translateDesktop } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { checkRefusal } from "../../store/index.ts";
import type { Shell, ShellListener, TerminalSize } from "./shell.ts";

/** What the server says. Any other type is a failure. */
type RemoteTerminalMessage =
  | { type: "ready"; sessionId: string; shell: string; cwd: string }
  | { type: "data"; data?: string }
  | { type: "exit"; exitCode: number; signal?: number }
  | { type: "error"; errMessage?: string };

/** The browser's newer socket. It takes in no more than is read, so a page that lags halts the server. */
interface Socket {
  opened: Promise<{ readable: ReadableStream<unknown>; writable: WritableStream<string> }>;
  /** Fails where the connection broke off. */
  closed: Promise<{ reason: string }>;
  close(): void;
}

declare const WebSocketStream: new (address: string, options: { signal: AbortSignal }) => Socket;

/** So many characters may wait to be drawn before the next ones are read. */
const MOST_UNDRAWN = 200_000;

/** The server's own shell for one of its projects. */
export function openServerShell(
  projectId: string,
  { columns: cols, rows }: TerminalSize,
  listener: ShellListener,
): Shell {
  const closing = new AbortController();
  const { signal } = closing;
  let socket: Socket | undefined;
  let writer: WritableStreamDefaultWriter<string> | undefined;
  let isReady = false;
  let undrawn = 0;

  function send(message: object): void {
    writer?.write(JSON.stringify(message)).catch(() => {
      // The connection has ended, which whoever reads it tells.
    });
  }

  async function connect(): Promise<ReadableStream<unknown>> {
    const address = apiClient.createTerminalWebSocketUrl(projectId);
    try {
      socket = new WebSocketStream(address, { signal });
      const { readable, writable } = await socket.opened;
      writer = writable.getWriter();
      return readable;
    } catch {
      // The browser's reason may name the address, and with it the user's key.
      throw await createRefusal();
    }
  }

  /** The browser doesn't tell how a server refuses a socket, but any other question may meet the same cause. */
  async function createRefusal(): Promise<Error> {
    const end = await socket?.closed.catch(() => undefined);
    // It may be the key that the server no longer takes.
    void checkRefusal();
    const reason = end?.reason || (await askForReason());
    return new Error(`${translateDesktop("remoteTerminalConnectionFailed")}\n${reason}`);
  }

  async function askForReason(): Promise<string> {
    const answer = await apiClient.listVersions(projectId);
    return isApiSuccess(answer) ? translateDesktop("remoteTerminalRefused") : answer.errMessage;
  }

  /** Answers whether the shell goes on. */
  async function hear(message: RemoteTerminalMessage): Promise<boolean> {
    switch (message.type) {
      case "ready":
        isReady = true;
        listener.onReady(message);
        return true;
      case "data": {
        const { data = "" } = message;
        undrawn += data.length;
        const drawn = listener.onOutput(data).then(() => (undrawn -= data.length));
        if (undrawn > MOST_UNDRAWN) await drawn;
        return true;
      }
      case "exit":
        listener.onExit(message);
        return false;
      default:
        listener.onFailure(message.errMessage || translateDesktop("remoteTerminalClosed"));
        return false;
    }
  }

  /** Answers whether the shell has told its end itself. */
  async function read(frames: ReadableStream<unknown>): Promise<boolean> {
    try {
      for await (const frame of frames) {
        if (signal.aborted) return true;
        const message = parseRemoteTerminalMessage(frame);
        if (message && !(await hear(message))) return true;
      }
    } catch {
      // The connection broke off.
    }
    return signal.aborted;
  }

  async function follow(): Promise<void> {
    try {
      const frames = await connect();
      send({ type: "init", workflowName: projectId, cols, rows });
      if (await read(frames)) return;
      if (!isReady) throw await createRefusal();
      listener.onLost(translateDesktop("remoteTerminalClosed"));
    } catch (error) {
      if (!signal.aborted) listener.onFailure((error as Error).message);
    }
  }

  void follow();
  return {
    write: (data) => send({ type: "input", data }),
    resize: (size) => send({ type: "resize", cols: size.columns, rows: size.rows }),
    close() {
      send({ type: "close" });
      closing.abort();
      socket?.close();
    },
  };
}

export function parseRemoteTerminalMessage(value: unknown): RemoteTerminalMessage | null {
  const message = typeof value === "string" ? tryParseJson(value) : undefined;
  return isRecord(message) && "type" in message ? (message as RemoteTerminalMessage) : null;
}
