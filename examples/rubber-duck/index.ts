/** Explain your bug to the duck, message by message. It remembers what you said. */
const QUESTIONS = [
  "Quack. What did you expect to happen?",
  "Quack. And what happens instead?",
  "When did it last work, and what has changed since?",
  "Read me the line where it goes wrong. Word for word.",
];

const beak = workflow.createOutputNode({ name: "what-the-duck-says" });

const listen = workflow.defineWorkflow({
  name: "listen",
  async run(message: string, context) {
    // The answer already holds the message just appended. So told has at least one entry, and
    // told[0] below can be read.
    const { messages } = await context.conversation.appendMessage({
      role: "user",
      content: message,
    });
    const told = messages.filter(({ role }) => role === "user");

    // The number of the user's messages picks the question: the first gets index 0, the fourth
    // index 3. From the fifth on there is no question left, and ?? falls back to quoting the first
    // message.
    const reply =
      QUESTIONS[told.length - 1] ?? `You began with "${told[0].content}". Is that still the bug?`;
    await workflow.runNode(beak, reply, context);
    // Stored for the conversation, but it doesn't move the questions on, as told leaves out the
    // assistant's messages.
    await context.conversation.appendMessage({ role: "assistant", content: reply });
    return { errCode: 0, errMessage: "" };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true }, inputQueue: { enabled: true } },
  workflow: listen,
  params: [
    {
      name: "message",
      flag: "--message",
      label: "What is wrong?",
      required: true,
      defaultValue: "It is broken.",
    },
  ],
  createInput: ({ paramValues }) => paramValues.message,
});
