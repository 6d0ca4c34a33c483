/**
 * The process that holds the terminal of one shell, and starts nothing else: on Linux every process inherits
 * the terminals of its parent, and whoever has one can type there. It ends with its shell, and with the host.
 */
import { spawn, type IPty } from "@lydell/node-pty";
import type { TerminalAnswer, TerminalRequest } from "./open-terminal.ts";

let terminal: IPty;
/** Until the host listens. */
let isHalted = true;

process.on("disconnect", () => process.exit());
process.on("message", (request: TerminalRequest) => {
  switch (request.kind) {
    case "start":
      start(request);
      break;
    case "write":
      terminal.write(request.data);
      break;
    case "resize":
      resize(request);
      break;
    case "pace":
      isHalted = request.isHalted;
      pace();
      break;
  }
});

function start({ shell, options }: TerminalRequest & { kind: "start" }): void {
  try {
    terminal = spawn(shell, [], options);
  } catch (error) {
    answer({ kind: "failed", reason: (error as Error).message }, () => process.exit());
    return;
  }
  pace();
  terminal.onData((data) => {
    // Piece by piece: the host says when it has taken this one, and must not find a heap of them.
    terminal.pause();
    answer({ kind: "data", data });
  });
  terminal.onExit((exit) => answer({ kind: "exit", exit }, () => process.exit()));
  answer({ kind: "started" });
}

function pace(): void {
  if (isHalted) terminal.pause();
  else terminal.resume();
}

function resize({ columns, rows }: TerminalRequest & { kind: "resize" }): void {
  try {
    terminal.resize(columns, rows);
  } catch {
    // The shell has ended at this very moment.
  }
}

function answer(message: TerminalAnswer, onSent?: () => void): void {
  process.send!(message, undefined, undefined, onSent);
}
