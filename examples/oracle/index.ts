/**
 * Ask the oracle one question. A model finds out which door it belongs to, another answers word by
 * word, and at the exit you learn what it cost. `.env.example` says where the models come from.
 */

/** How the oracle speaks behind each door. */
const MANNERS = {
  code: "You are an oracle for programmers. You have seen every bug before. Answer in two sentences.",
  weather:
    "You are an oracle for the weather. You sound like an old sailor. Answer in two sentences.",
  life: "You are an oracle for everything else. You are kind and a little vague. Answer in two sentences.",
};

interface Visit {
  question: string;
  /**
   * Tied to the keys of MANNERS, so a door without manners is a type error.
   */
  door: keyof typeof MANNERS;
}

/**
 * The name of the chosen category becomes the door and picks the manners. A new door therefore
 * needs the same name here and in MANNERS.
 */
const doorkeeper = workflow.createQuestionClassifierNode({
  name: "which-door",
  userDescription: "Somebody who climbed a mountain to ask one question.",
  categories: [
    { name: "code", description: "A program, a bug, a test, a build or a computer." },
    { name: "weather", description: "Rain, sun, wind, snow, or whether to take an umbrella." },
    { name: "life", description: "Love, work, money, food, and everything else." },
  ],
});

/**
 * Speaks with the manners of the door. They go in as the system text, and the question goes in
 * unchanged as the prompt.
 */
const voice = workflow.createOutputNode({
  name: "what-the-oracle-says",
  async *stream({ question, door }: Visit, context) {
    // Comes before the model is asked, so there is something to read while its first words are on
    // their way.
    yield `The door of ${door} opens.\n`;
    const { abortSignal } = context;
    const answer = workflow
      .getLLMProvider(context, "oracle")
      .stream({ system: MANNERS[door], prompt: question, abortSignal });
    // The stream also carries chunks of other types. They are read and dropped, so that nothing
    // but words reaches the reader.
    for await (const chunk of answer) {
      if (chunk.type === "text-delta") yield chunk.text;
    }
  },
  format: ({ text }) => text,
});

const exit = workflow.createOutputNode({
  name: "the-bill",
  format: (_visit: Visit, { tokenUsage }) => {
    // Reads what the run has used up to this moment. The entrypoint turns the counting on with
    // tokenUsage.
    const { inputTokens, outputTokens } = tokenUsage.getRunUsage();
    return `(You brought ${inputTokens} tokens and take ${outputTokens} home.)`;
  },
});

const askOracle = workflow.defineWorkflow({
  name: "ask-the-oracle",
  async run(question: string, context) {
    const category = await workflow.runNode(doorkeeper, question, context);
    // When the doorkeeper names no category, the question goes through "life", the door for
    // everything else, so MANNERS has an entry for it.
    const visit = { question, door: category || "life" };
    await workflow.runStreamNode(voice, visit, context);
    // Has to come last: before the voice has finished, the tokens of the answer would be missing
    // from the bill.
    await workflow.runNode(exit, visit, context);
    return { errCode: 0, errMessage: "" };
  },
});

/** The model that `.env` names, else one that the Orvanta Server grants to your account. */
async function findModel() {
  // LLM_TYPE alone decides. Once it is set, the provider comes from the environment and the server
  // isn't asked for credentials.
  if (workflow.getEnv("LLM_TYPE")) return workflow.createLLMProviderFromEnv();
  // The first credential and the first of its models are taken; the others are not looked at.
  const [credential] = await workflow.getServerLLMCredentials();
  return credential.createProvider({ model: credential.models[0] });
}

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "ask",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "ask",
      title: "Ask the oracle",
      workflow: askOracle,
      tokenUsage: { enabled: true },
      params: [
        {
          name: "question",
          flag: "--question",
          label: "What do you want to know?",
          defaultValue: "Will it rain at the weekend?",
        },
      ],
      createInput: ({ paramValues }) => paramValues.question,
      // A function, so the model is looked up when a context is made and not while the file loads.
      // The voice gets its provider from this context.
      createContext: async () => ({ providers: { llm: await findModel() } }),
    }),
  ],
});
