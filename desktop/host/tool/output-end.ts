const NOTE = "[The output was longer. This is its end.]\n";

/** Collects the output of a process that may print without end. The end of it tells most. */
export class OutputEnd {
  readonly #keptLength: number;
  #pieces: string[] = [];
  #length = 0;

  constructor(keptLength = 1_000_000) {
    this.#keptLength = keptLength;
  }

  add(piece: string): void {
    this.#pieces.push(piece);
    this.#length += piece.length;
    // Not before there is twice as much: a long output must not be copied at every piece.
    if (this.#length <= 2 * this.#keptLength) return;
    const end = this.toString();
    this.#pieces = [end];
    this.#length = end.length;
  }

  toString(): string {
    const text = this.#pieces.join("");
    return this.#length > this.#keptLength ? NOTE + text.slice(-this.#keptLength) : text;
  }
}
