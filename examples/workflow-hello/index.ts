/*
 * Streams a single greeting and returns it as the run's payload. The entrypoint supplies a fixed
 * input, the workflow passes it to the streaming node, and the node's format wraps the collected
 * items into the output.
 */
import type { Input, OutputPayload } from "./interface";

/** Whatever it yields appears while the run goes on. */
const greeting = workflow.createOutputNode({
  name: "hello-output",
  async *stream(_input: Input) {
    yield "Hello";
  },
  format: ({ items }): OutputPayload => workflow.createOutputPayload({ items }),
});

const sayHello = workflow.defineWorkflow({
  name: "workflow-hello",
  async run(input: Input, context): Promise<OutputPayload> {
    const { output } = await workflow.runStreamNode(greeting, input, context);
    // Without output from the node, the caller still gets a payload with an items list, only an
    // empty one.
    return output ?? workflow.createOutputPayload({ items: [] });
  },
});

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "main",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "main",
      title: "Full workflow",
      workflow: sayHello,
      createInput: (): Input => ({ errCode: 0, errMessage: "" }),
    }),
  ],
});

export { sayHello as workflow };
export default sayHello;
