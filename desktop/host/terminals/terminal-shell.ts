import type { IDisposable } from "@lydell/node-pty";
import type { Terminal } from "./open-terminal.ts";
import { RecentOutput } from "./recent-output.ts";

export interface TerminalSize {
  columns: number;
  rows: number;
}

interface ShellListener {
  onData(data: string): void;
  onExit(exit: { exitCode: number; signal?: number }): void;
}

/** So many characters may be on their way to the page before the shell has to wait, … */
const MOST_UNDRAWN = 30_000;
/** … until no more than these are left. */
const FEW_UNDRAWN = 10_000;
/** Programs print in many small pieces. What comes within this time goes out as one. */
const GATHERING_MS = 5;
/** By then a page that asked for the shell knows its session, and misses nothing of what it says. */
const FIRST_OUTPUT_MS = 50;

/**
 * One running shell. It is halted while the page can't take its output: without that, a program that prints
 * without end fills the memory and holds up everything else that the page is to hear.
 */
export class TerminalShell {
  readonly #pty: Terminal;
  readonly #listener: ShellListener;
  readonly #subscriptions: IDisposable[];
  readonly #recent = new RecentOutput();
  #gathered = "";
  #size: TerminalSize;
  #isHeldBack = false;
  /** Whether a page shows it, and says how much it has drawn. */
  #isShown = true;
  #undrawn = 0;
  #isHalted = false;

  constructor(pty: Terminal, listener: ShellListener) {
    this.#pty = pty;
    this.#listener = listener;
    this.#size = { columns: pty.cols, rows: pty.rows };
    this.#holdBack();
    this.#subscriptions = [
      pty.onData((data) => {
        this.#recent.add(data);
        if (this.#gathered === "") setTimeout(() => this.#tellOutput(), GATHERING_MS);
        this.#gathered += data;
        this.#undrawn += data.length;
        this.#pace();
      }),
      pty.onExit(({ exitCode, signal }) => {
        this.#unsubscribe();
        this.#isHeldBack = false;
        this.#tellOutput();
        listener.onExit({ exitCode, signal: signal || undefined });
      }),
    ];
  }

  write(data: string): void {
    this.#pty.write(data);
  }

  resize(size: TerminalSize): void {
    this.#size = size;
    if (!this.#isHeldBack) this.#applySize();
  }

  /** A page begins to show it. The answer is what that has to draw first. */
  show(size: TerminalSize): string {
    this.#isShown = true;
    this.#undrawn = 0;
    this.#gathered = "";
    this.#size = size;
    this.#holdBack();
    // What is no longer kept may belong on the screen. Whoever drew it does so again only for another size.
    this.#applySize(this.#recent.isWhole ? size : { ...size, rows: size.rows + 1 });
    return this.#recent.read();
  }

  /** Nobody looks any more, and it goes on. */
  hide(): void {
    this.#isShown = false;
    this.#pace();
  }

  noteDrawn(length: number): void {
    this.#undrawn = Math.max(0, this.#undrawn - length);
    this.#pace();
  }

  /** Its listener hears no more of it, not even its end. */
  kill(): void {
    this.#unsubscribe();
    this.#gathered = "";
    this.#attempt(() => this.#pty.kill());
  }

  #tellOutput(): void {
    if (this.#gathered === "" || this.#isHeldBack) return;
    const data = this.#gathered;
    this.#gathered = "";
    this.#listener.onData(data);
  }

  #holdBack(): void {
    this.#isHeldBack = true;
    this.#pace();
    setTimeout(() => {
      this.#isHeldBack = false;
      this.#applySize();
      this.#tellOutput();
      this.#pace();
    }, FIRST_OUTPUT_MS);
  }

  #pace(): void {
    const limit = this.#isHalted ? FEW_UNDRAWN : MOST_UNDRAWN;
    const mustWait = this.#isHeldBack || (this.#isShown && this.#undrawn > limit);
    if (mustWait === this.#isHalted) return;
    this.#isHalted = mustWait;
    if (mustWait) this.#pty.pause();
    else this.#pty.resume();
  }

  #applySize({ columns, rows } = this.#size): void {
    this.#attempt(() => this.#pty.resize(columns, rows));
  }

  #unsubscribe(): void {
    for (const subscription of this.#subscriptions) subscription.dispose();
  }

  /** For what fails when the shell has ended at this very moment. */
  #attempt(step: () => void): void {
    try {
      step();
    } catch {
      // Its end is on its way.
    }
  }
}
