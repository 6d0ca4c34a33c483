/**
 * Steeps a cup of tea, a second for every minute. Its form fills itself in: the tea decides how long
 * to wait, and only black tea is offered milk.
 */
import { setTimeout as pause } from "node:timers/promises";
import { type Cup, RECIPES, Tea } from "./teas";

const clock = workflow.createTimerNode({ name: "tea-clock", title: "Steeping" });

const cup = workflow.createOutputNode({
  name: "steeping-tea",
  // Yields the opening line, one "~" per second and the ending: green tea with its 4 seconds gives
  // four of them.
  async *stream({ tea, seconds }: Cup, { abortSignal }) {
    yield `${tea} tea at ${RECIPES[tea].celsius} °C `;
    for (let left = seconds; left > 0; left -= 1) {
      // An interrupt ends the pause, and the runtime ends the run before the next chunk.
      await pause(1000, undefined, { signal: abortSignal }).catch(() => {});
      yield "~";
    }
    yield " ready";
  },
  format: ({ text }) => text,
});

const milkJug = workflow.createOutputNode({ name: "milk", format: () => "… with a drop of milk" });

const teaTime = workflow.defineWorkflow({
  name: "tea-time",
  async run(order: Cup, context) {
    // The timer starts before the tea is poured, and its result is kept because endTimer needs it
    // after the last step.
    const timer = await workflow.runNode(clock, { title: `${order.tea} tea` }, context);
    await workflow.runStreamNode(cup, order, context);
    if (order.milk) await workflow.runNode(milkJug, order, context);
    await workflow.endTimer(timer, context, { message: "Enjoy!" });
    return { errCode: 0, errMessage: "" };
  },
});

/**
 * Turns free text into a Tea by comparing it with the enum's values. An unknown name such as
 * "oolong" ends in a validation error that lists the choices, before RECIPES is looked up with it.
 */
function readTea(name: string): Tea {
  const tea = Object.values(Tea).find((known) => known === name);
  if (tea) return tea;
  throw new workflow.WorkflowError({
    type: "input_validation",
    message: `There is no ${name} tea. Choose from: ${Object.values(Tea).join(", ")}.`,
  });
}

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "steep",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "steep",
      title: "Make a cup of tea",
      workflow: teaTime,
      params: [
        {
          name: "tea",
          flag: "--tea",
          label: "Which tea?",
          control: "select",
          options: [{ value: "green" }, { value: "black" }, { value: "mint" }],
          defaultValue: "green",
        },
        { name: "seconds", flag: "--seconds", label: "For how many seconds?", type: "number" },
        {
          name: "milk",
          flag: "--milk",
          label: "With milk?",
          type: "boolean",
          defaultValue: "false",
        },
      ],
      // Changing the tea to black sets the seconds to "6" and shows the milk question. Changing
      // only the seconds returns an empty update for that field, which leaves the typed number
      // alone.
      resolveParams: ({ paramValues, trigger }) => {
        const recipe = RECIPES[readTea(String(paramValues.tea))];
        // A time that somebody typed stays until they choose another tea.
        const isNewTea = trigger.kind !== "param" || trigger.paramName === "tea";
        return {
          params: {
            seconds: isNewTea ? { value: String(recipe.seconds) } : {},
            milk: { visible: recipe.takesMilk },
          },
        };
      },
      // Parameters arrive as text, so they are converted here. Seconds that are blank, zero or not
      // a number fall back to the recipe. Milk is checked against the recipe again: "true" with
      // green tea still gives false.
      createInput: ({ paramValues }): Cup => {
        const tea = readTea(String(paramValues.tea));
        const recipe = RECIPES[tea];
        return {
          tea,
          seconds: Number(paramValues.seconds) || recipe.seconds,
          milk: recipe.takesMilk && paramValues.milk === "true",
        };
      },
    }),
  ],
});
