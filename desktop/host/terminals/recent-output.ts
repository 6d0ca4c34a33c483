/** Enough for the last screens, also of a program that paints each of them whole. */
const MOST_KEPT = 100_000;

/** What turns a terminal's modes on and off, such as its second screen or where the mouse is reported. */
const MODE_CHANGE = /\p{Cc}\[\?([\d;]+)([hl])/gu;

/** The last that a shell has printed, for a page that begins to show it. */
export class RecentOutput {
  #text = "";
  /** As what is no longer kept has left them. */
  readonly #modes = new Map<string, string>();

  /** Whether everything is there that was ever printed. */
  isWhole = true;

  add(data: string): void {
    this.#text += data;
    // Now and then, so that little is copied for each piece.
    if (this.#text.length > 2 * MOST_KEPT) this.#forget(this.#text.length - MOST_KEPT);
  }

  read(): string {
    const modes = [...this.#modes].map(([mode, state]) => `\x1b[?${mode}${state}`);
    return modes.join("") + this.#text;
  }

  /** Up to the next line, so that what is kept never begins within a command to the terminal. */
  #forget(length: number): void {
    const start = this.#text.indexOf("\n", length) + 1 || length;
    for (const [, modes, state] of this.#text.slice(0, start).matchAll(MODE_CHANGE)) {
      for (const mode of modes!.split(";")) this.#modes.set(mode, state!);
    }
    this.#text = this.#text.slice(start);
    this.isWhole = false;
  }
}
