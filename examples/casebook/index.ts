/**
 * A detective's casebook. Every clue becomes a document of the project's knowledge, and any word of
 * it brings it back:
 *
 *     export WORKFLOW_PERSISTENT_VALUE_STORE_DIR=casebook
 *     npx orvanta run examples/casebook --about "The butler" --clue "Mud on his boots, and no rain since May."
 *     npx orvanta run examples/casebook --entrypoint search --word boots
 *
 * The Windows Command Prompt says `set` for `export`.
 */
interface Clue {
  title: string;
  markdown: string;
}

const writtenPage = workflow.createOutputNode({
  name: "what-was-written",
  format: (documents: KnowledgeDocumentSummary[]) =>
    [
      "Noted. The last pages of the casebook:",
      ...documents
        .slice(0, 5)
        .map(({ title, markdownPreview }) => `- ${title}: ${markdownPreview}`),
    ].join("\n"),
});

const foundPages = workflow.createOutputNode({
  name: "what-was-found",
  format: ({ query, totalMatches, matches }: KnowledgeDocumentSearchResult) =>
    [
      `Lines with "${query}": ${totalMatches}`,
      ...matches.map(({ title, line }) => `- ${title}: ${line}`),
    ].join("\n"),
});

const writeClue = workflow.defineWorkflow({
  name: "write-down-a-clue",
  async run(clue: Clue, context) {
    await workflow.createKnowledgeDocument(context, clue);
    await workflow.runNode(writtenPage, await workflow.listKnowledgeDocuments(context), context);
    return { errCode: 0, errMessage: "" };
  },
});

const searchClues = workflow.defineWorkflow({
  name: "search-the-casebook",
  async run(query: string, context) {
    const found = await workflow.searchKnowledgeDocuments(context, { query, pageSize: 20 });
    await workflow.runNode(foundPages, found, context);
    return { errCode: 0, errMessage: "" };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "write",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "write",
      title: "Write down a clue",
      workflow: writeClue,
      params: [
        { name: "about", flag: "--about", label: "Who is it about?", defaultValue: "The butler" },
        {
          name: "clue",
          flag: "--clue",
          label: "What have you found?",
          control: "textarea",
          defaultValue: "Mud on his boots, and no rain since May.",
        },
      ],
      createInput: ({ paramValues: { about, clue } }): Clue => ({
        title: String(about),
        markdown: String(clue),
      }),
    }),
    workflow.defineEntrypoint({
      id: "search",
      title: "Search the casebook",
      workflow: searchClues,
      params: [
        {
          name: "word",
          flag: "--word",
          label: "Which word do you look for?",
          defaultValue: "boots",
        },
      ],
      createInput: ({ paramValues }) => String(paramValues.word),
    }),
  ],
});
