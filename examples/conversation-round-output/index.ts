/*
 * Answers each message of a conversation with the number of its round. That number is not stored
 * anywhere: the workflow counts the assistant's messages and adds one. The answer node then
 * streams the text, and its format step appends the user's message and the reply to the
 * conversation, which is what the next round counts.
 */
import type { Input, OutputPayload, RoundInput } from "./interface";

const answer = workflow.createOutputNode({
  name: "round-output",
  async *stream({ round }: RoundInput) {
    yield describeRound(round);
  },
  /** The next round reads the conversation to know how many there were. */
  async format({ items }, { message, round }, { conversation }): Promise<OutputPayload> {
    await conversation.appendMessage({ role: "user", content: message });
    // Without this message the next round would get the same number again. Its text matches the
    // streamed one, as both come from describeRound.
    await conversation.appendMessage({ role: "assistant", content: describeRound(round) });
    return { ...workflow.createOutputPayload({ items }), round };
  },
});

function describeRound(round: number): string {
  return `第 ${round} 轮输出`;
}

const countRounds = workflow.defineWorkflow({
  name: "conversation-round-output",
  async run(input: Input, context): Promise<OutputPayload> {
    const { messages } = await context.conversation.getValue();
    // An empty conversation gives round 1, and two earlier replies give 3. The user's messages
    // don't count.
    const round = 1 + messages.filter(({ role }) => role === "assistant").length;
    const { output } = await workflow.runStreamNode(answer, { ...input, round }, context);
    // When the node hands back no output, the caller still gets a payload: no items, but the right
    // round.
    return output ?? { ...workflow.createOutputPayload({ items: [] }), round };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "conversation",
  conversation: { defaultInput: { enabled: true } },
  workflow: countRounds,
  createInput({ args }): Input {
    const { message } = workflow.parseConversationDefaultInputArgs(args);
    return { errCode: 0, errMessage: "", message };
  },
});

export { countRounds as workflow };
export default countRounds;
