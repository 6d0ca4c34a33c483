/**
 * Writes a postcard to a file. Writing files is a tool that needs permission: the run stops and asks
 * before it touches the disk.
 */
import { writeFile } from "node:fs/promises";

interface Postcard {
  to: string;
  text: string;
  /**
   * A relative path starts at the folder in which the process runs. A file that is already there
   * is overwritten, as writeFile does by default.
   */
  file: string;
}

const approvals = workflow.createToolApprovalGate();

/**
 * Gives a function that takes the context of the run before the file and the text, and writes once
 * the gate lets it. The entrypoint lists its tool under the same name, "write-file", so rename
 * both together.
 */
const post = approvals.wrap("write-file", (file: string, text: string) => writeFile(file, text), {
  reason: "The postcard is written and wants to be posted.",
  // Gives the two values names for the request, so that it can tell which file is meant and what
  // goes into it.
  arguments: (file: string, text: string) => ({ file, text }),
});

const writingDesk = workflow.createOutputNode({
  name: "postcard-on-the-desk",
  format: ({ text }: Postcard) => text,
});

const letterbox = workflow.createOutputNode({
  name: "posted",
  format: ({ file }: Postcard) => `Posted: ${file}`,
});

const sendPostcard = workflow.defineWorkflow({
  name: "send-postcard",
  async run(card: Postcard, context) {
    await workflow.runNode(writingDesk, card, context);
    // Stands between the two nodes on purpose: the card can be read before the question comes, and
    // "Posted" appears after the file is written. When this call rejects, the letterbox is not
    // reached.
    await post(context, card.file, card.text);
    await workflow.runNode(letterbox, card, context);
    return { errCode: 0, errMessage: "" };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "send",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "send",
      title: "Send a postcard",
      workflow: sendPostcard,
      tools: [
        {
          name: "write-file",
          label: "Write a file",
          description: "Writes the postcard into the folder where the run was started.",
        },
      ],
      params: [
        { name: "to", flag: "--to", label: "Who is it for?", defaultValue: "Ada" },
        {
          name: "file",
          flag: "--file",
          label: "Which file does it go into?",
          defaultValue: "postcard.txt",
        },
      ],
      // The text is put together once, here, so the card on the desk and the file have the same
      // words.
      createInput: ({ paramValues: { to, file } }): Postcard => ({
        to: String(to),
        file: String(file),
        text: `Dear ${to},\nthe weather is fine and the loops are short.\nWish you were here!\n`,
      }),
    }),
  ],
});
