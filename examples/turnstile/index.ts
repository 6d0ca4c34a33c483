/**
 * A gate of the fair: everyone who comes in gets the next number. All gates count in one store, so
 * open as many at once as you like. `node examples/turnstile/rush-hour.ts` opens eight.
 */
const ticket = workflow.createOutputNode({
  name: "number-of-the-visitor",
  format: (number: number) => `Welcome, visitor ${number}!`,
});

const openGate = workflow.defineWorkflow({
  name: "open-the-gate",
  async run(visitors: number, context) {
    for (let entered = 0; entered < visitors; entered += 1) {
      // One step: with a read and a write after it, two gates could hand out the same number.
      const next = await context.kv.workflow.updateValue(
        "visitors",
        (count) => Number(count ?? 0) + 1,
      );
      await workflow.runNode(ticket, next, context);
    }
    return { errCode: 0, errMessage: "" };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "open",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "open",
      title: "Open a gate",
      workflow: openGate,
      params: [
        {
          name: "visitors",
          flag: "--visitors",
          label: "How many come in?",
          type: "number",
          defaultValue: "3",
        },
      ],
      createInput: ({ paramValues }) => Number(paramValues.visitors),
    }),
  ],
});
