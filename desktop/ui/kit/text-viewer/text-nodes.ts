/** A text as it stands in the page: in one text node, or cut into many that follow one another. */
export class TextNodes {
  readonly #nodes: Text[] = [];
  /** Where each node begins in the text, and at last where the text ends. */
  readonly #starts = [0];

  constructor(element: Element) {
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const node = walker.currentNode as Text;
      this.#nodes.push(node);
      this.#starts.push(this.#starts.at(-1)! + node.length);
    }
  }

  /** It may begin in one node and end in another. */
  createRange(start: number, end: number): StaticRange {
    const first = this.#findNode(start);
    const last = this.#findNode(end - 1);
    return new StaticRange({
      startContainer: this.#nodes[first]!,
      startOffset: start - this.#starts[first]!,
      endContainer: this.#nodes[last]!,
      endOffset: end - this.#starts[last]!,
    });
  }

  /** The part of the text whose nodes reach between two heights of the window. */
  findPartBetween(top: number, bottom: number): [start: number, end: number] {
    const readBox = (node: Text) => node.parentElement!.getBoundingClientRect();
    const first = findFirst(
      this.#nodes.length,
      (place) => readBox(this.#nodes[place]!).bottom > top,
    );
    const end = findFirst(
      this.#nodes.length,
      (place) => readBox(this.#nodes[place]!).top >= bottom,
    );
    return [this.#starts[first]!, this.#starts[end]!];
  }

  #findNode(place: number): number {
    return findFirst(this.#nodes.length, (index) => this.#starts[index + 1]! > place);
  }
}

/** The first of so many places for which the condition holds, as it does for all behind it; else their number. */
export function findFirst(count: number, condition: (place: number) => boolean): number {
  let [start, end] = [0, count];
  while (start < end) {
    const middle = (start + end) >> 1;
    if (condition(middle)) end = middle;
    else start = middle + 1;
  }
  return start;
}
