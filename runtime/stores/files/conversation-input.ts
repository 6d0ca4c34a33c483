import { parseWorkflowFileReferences } from "./references.ts";
import type { WorkflowFileReference } from "./types.ts";

export interface ConversationDefaultInput {
  message: string;
  images: WorkflowFileReference[];
  files: WorkflowFileReference[];
}

/** Reads what a conversation's composer sends: a message and the files attached to it. */
export function parseConversationDefaultInputArgs(args: string[]): ConversationDefaultInput {
  return {
    message: readFlagValues(args, "--message").at(-1)?.trim() ?? "",
    images: readFlagValues(args, "--images").flatMap(parseWorkflowFileReferences),
    files: readFlagValues(args, "--files").flatMap(parseWorkflowFileReferences),
  };
}

/** What follows each occurrence of the flag, also where it looks like a flag itself. */
function readFlagValues(args: string[], flag: string): string[] {
  return args.filter((_, index) => args[index - 1] === flag);
}
