/** A highlight of the page, painted by the browser without elements. All texts share it, each with its own ranges. */
export class SharedHighlight {
  readonly #highlight: Highlight;
  #ranges: AbstractRange[] = [];

  /** Its colours stand in a style sheet under `::highlight(name)`. Of two in one place, the higher one shows. */
  constructor(name: string, priority: number) {
    this.#highlight = CSS.highlights.get(name) ?? new Highlight();
    this.#highlight.priority = priority;
    CSS.highlights.set(name, this.#highlight);
  }

  /** In place of those before. */
  mark(ranges: AbstractRange[]): void {
    for (const range of this.#ranges) this.#highlight.delete(range);
    for (const range of ranges) this.#highlight.add(range);
    this.#ranges = ranges;
  }
}
