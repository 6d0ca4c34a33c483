/** A project with one workflow, which takes its first argument as `mode`. */
export const createModule = (head: string, body: string) => `${head}
  const main = workflow.defineWorkflow({
    name: "main",
    async run(mode, context) {
      ${body}
      return { errCode: 0, errMessage: "" };
    },
  });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [
      workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: ({ args }) => args[0] }),
    ],
  });`;
