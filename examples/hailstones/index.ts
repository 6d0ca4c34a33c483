/**
 * Hailstone numbers: an even height falls to its half, an odd one rises to three times itself and
 * one more. Does every stone reach the ground? Nobody has proved it yet.
 */
import { GROUND, type Hailstone } from "./interface";

/**
 * Follows one stone and returns its whole path. The loop's state is that path, so the last entry
 * is the height now.
 */
const oneStone = workflow.defineWorkflow({
  name: "one-stone",
  async run(start: number, context) {
    const stone = await workflow.runWhile({ heights: [start] }, context, {
      name: "Until it reaches the ground",
      maxIterations: 1000,
      // The last height decides: 6 goes on through 3, 10, 5, 16, 8, 4 and 2, and stops at 1.
      condition: ({ heights }: Hailstone) => heights.at(-1) !== GROUND,
      run: async ({ heights }: Hailstone) => {
        const next = await workflow.runIf(heights.at(-1), context, {
          name: "Fall or rise",
          branches: [
            {
              label: "even, so it falls",
              condition: (height: number) => height % 2 === 0,
              run: (height: number) => height / 2,
            },
          ],
          else: { label: "odd, so it rises", run: (height: number) => height * 3 + 1 },
        });
        // Builds a new array, so the state of the step before stays as it was.
        return { heights: [...heights, next] };
      },
    });
    // The spread puts heights into the result, where the hailstorm reads them to draw the path and
    // count its steps.
    return { errCode: 0, errMessage: "", ...stone };
  },
});

const drawing = workflow.createOutputNode({
  name: "path-of-a-stone",
  format: ({ heights }: Hailstone) => {
    // A bar for each doubling: height 1 has log2 0 and gets the lowest, 10 gets index 3, and from
    // 128 on the index stays at 7, the highest.
    const path = heights.map((height) => "▁▂▃▄▅▆▇█"[Math.min(7, Math.floor(Math.log2(height)))]);
    return `${String(heights[0]).padStart(4)} ${path.join("")} highest ${Math.max(...heights)}`;
  },
});

const hailstorm = workflow.defineWorkflow({
  name: "hailstorm",
  async run(starts: number[], context) {
    // The 0 is the total before the first stone. What run returns is the total that the next stone
    // starts from.
    const steps = await workflow.runFor(0, context, {
      name: "Every stone",
      items: () => starts,
      run: async (total: number, start: number) => {
        const stone = await workflow.runWorkflow(oneStone, start, context);
        await workflow.runNode(drawing, stone, context);
        // The start is among the heights but is no step, hence the 1 less: 6 passes nine heights
        // in 8 steps.
        return total + stone.heights.length - 1;
      },
    });
    return { errCode: 0, errMessage: "", steps };
  },
});

/**
 * The first digit is 1 to 9 and at most five follow, so "0", "007" and "1.5" are refused. Zero has
 * to stay out: it is even, its half is zero again, and it would not reach the ground.
 */
function readHeight(word: string): number {
  if (/^[1-9]\d{0,5}$/.test(word)) return Number(word);
  throw new workflow.WorkflowError({
    type: "input_validation",
    message: `"${word}" is no whole number from 1 to 999999.`,
  });
}

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "throw",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "throw",
      title: "Throw some stones",
      workflow: hailstorm,
      params: [
        {
          name: "numbers",
          flag: "--numbers",
          label: "How high do you throw them?",
          description: "A height for each stone.",
          defaultValue: "6 7 9 11 17 25",
        },
      ],
      // Spaces and commas both part the numbers, so "6, 7 9" gives 6, 7 and 9. A blank field or a
      // comma at the end leaves an empty word, which readHeight refuses.
      createInput: ({ paramValues }) =>
        String(paramValues.numbers)
          .trim()
          .split(/[\s,]+/)
          .map(readHeight),
    }),
  ],
});
