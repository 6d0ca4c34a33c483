/** How much is kept of what a project's code prints. Its end tells most. */
export const KEPT_OUTPUT_LENGTH = 1_000_000;

const NOTE = "[The output was longer. This is its end.]\n";

export function keepEnd(text: string, length = KEPT_OUTPUT_LENGTH): string {
  return text.length > length ? NOTE + text.slice(-length) : text;
}

/** Collects the output of a process that may print without end. */
export class OutputEnd {
  #pieces: string[] = [];
  #length = 0;

  add(piece: string, keptLength: number): void {
    this.#pieces.push(piece);
    this.#length += piece.length;
    // Not before there is twice as much: a long output must not be copied at every piece.
    if (this.#length <= 2 * keptLength) return;
    const end = keepEnd(this.#pieces.join(""), keptLength);
    this.#pieces = [end];
    this.#length = end.length;
  }

  toString(): string {
    return this.#pieces.join("");
  }
}
