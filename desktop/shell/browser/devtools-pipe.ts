import type { Readable, Writable } from "node:stream";

/** A message that the browser sends on its own account. */
export interface DevtoolsEvent {
  method: string;
  params: any;
  sessionId?: string;
}

interface PendingCommand {
  method: string;
  resolve(result: any): void;
  reject(error: Error): void;
}

/** Speaks the browser's debugging protocol over a pair of pipes that only this process holds. */
export class DevtoolsPipe {
  #input: Writable;
  #pending = new Map<number, PendingCommand>();
  #lastId = 0;
  #closed = false;

  constructor(input: Writable, output: Readable, onEvent: (event: DevtoolsEvent) => void) {
    this.#input = input;
    input.on("error", () => this.close());
    output.on("close", () => this.close());

    // The pieces of an unfinished message are joined once, when its end arrives: messages of many
    // megabytes come in thousands of pieces.
    let pieces: Buffer[] = [];
    output.on("data", (chunk: Buffer) => {
      let start = 0;
      for (;;) {
        const end = chunk.indexOf(0, start);
        if (end < 0) break;
        pieces.push(chunk.subarray(start, end));
        const text = Buffer.concat(pieces).toString("utf8");
        pieces = [];
        start = end + 1;
        this.#receive(JSON.parse(text), onEvent);
      }
      if (start < chunk.length) pieces.push(chunk.subarray(start));
    });
  }

  send(method: string, params: object = {}, sessionId?: string): Promise<any> {
    if (this.#closed) return Promise.reject(new Error(`The window is closed (${method}).`));
    const id = (this.#lastId += 1);
    return new Promise((resolve, reject) => {
      this.#pending.set(id, { method, resolve, reject });
      this.#input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  close(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const { method, reject } of this.#pending.values()) {
      reject(new Error(`The window was closed (${method}).`));
    }
    this.#pending.clear();
  }

  #receive(message: any, onEvent: (event: DevtoolsEvent) => void): void {
    if (message.id === undefined) {
      onEvent(message);
      return;
    }
    const command = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if (message.error) command?.reject(new Error(`${command.method}: ${message.error.message}`));
    else command?.resolve(message.result);
  }
}
