/** Makes breakfast, a second for every minute. Everything is on the stove at once, so nothing gets cold. */
import { setTimeout as pause } from "node:timers/promises";

interface Dish {
  name: string;
  minutes: number;
}

/**
 * Makes one dish by waiting, at 1000 ms a minute, so porridge with 4 minutes takes 4 seconds.
 */
const stove = workflow.createOutputNode({
  name: "on-the-stove",
  async format({ name, minutes }: Dish, { abortSignal }) {
    // The signal ends the wait early when the run is aborted: the promise rejects and the dish
    // gives no text.
    await pause(minutes * 1000, undefined, { signal: abortSignal });
    return `${name}, after ${minutes} minutes`;
  },
});

const bell = workflow.createOutputNode({ name: "breakfast-bell" });

const makeBreakfast = workflow.defineWorkflow({
  name: "make-breakfast",
  async run(eggMinutes: number, context) {
    const start = Date.now();
    // The three waits overlap, so they take as long as the slowest dish: with an egg of 3 minutes
    // that is the porridge with 4 seconds, not 4 + 3 + 2 = 9. If one dish rejects, the bell stays
    // silent.
    await Promise.all([
      workflow.runNode(stove, { name: "Porridge", minutes: 4 }, context),
      workflow.runNode(stove, { name: "An egg", minutes: eggMinutes }, context),
      workflow.runNode(stove, { name: "Toast", minutes: 2 }, context),
    ]);
    // Turns real time back into minutes on the scale of the stove, so 4012 ms gives 4. Change one
    // scale and the other must follow.
    const minutes = Math.round((Date.now() - start) / 1000);
    await workflow.runNode(bell, `Breakfast is ready, after only ${minutes} minutes!`, context);
    return { errCode: 0, errMessage: "" };
  },
});

/**
 * Takes one or two digits, so 0 to 99. An empty word, "-3", "2.5" and "100" are refused.
 */
function readMinutes(word: string): number {
  if (/^\d{1,2}$/.test(word)) return Number(word);
  throw new workflow.WorkflowError({
    type: "input_validation",
    message: `An egg can't boil for "${word}" minutes. Soft takes 3, hard takes 5.`,
  });
}

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "cook",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "cook",
      title: "Make breakfast",
      workflow: makeBreakfast,
      params: [
        {
          name: "egg",
          flag: "--egg",
          label: "How do you like your egg?",
          control: "radio",
          options: [
            { value: "3", label: "Soft" },
            { value: "5", label: "Hard" },
          ],
          defaultValue: "3",
        },
      ],
      createInput: ({ paramValues }) => readMinutes(String(paramValues.egg)),
    }),
  ],
});
