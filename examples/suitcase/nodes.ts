/** `workflow` is there without an import in every file of a project. */

export interface Journey {
  place: string;
  nights: number;
}

const THINGS: Record<string, string[]> = {
  sea: ["a towel", "a book that may get wet"],
  mountains: ["boots", "a sandwich for the top"],
  city: ["an umbrella", "room for what you buy"],
};

export const wardrobe = workflow.createInputNode({
  name: "what-to-take",
  parse({ place, nights }: Journey) {
    // Object.hasOwn leaves out inherited names, so "toString" is no place. Zero nights are fine;
    // NaN fails the comparison and is refused like a negative number.
    if (Object.hasOwn(THINGS, place) && nights >= 0) {
      // One pair more than there are nights: 3 nights at the sea give 4 pairs, then the towel and
      // the book.
      return [`${nights + 1} pairs of socks`, ...THINGS[place]];
    }
    const places = Object.keys(THINGS).join(", ");
    throw new workflow.WorkflowError({
      type: "input_validation",
      message: `Nobody knows what to take to "${place}" for ${nights} nights. The places are: ${places}.`,
    });
  },
});

export const list = workflow.createOutputNode({
  name: "packing-list",
  format: (things: string[]) => things.map((thing) => `- ${thing}`).join("\n"),
});
