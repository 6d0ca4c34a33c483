/** Which of a conversation's arguments is the message that the user typed. */
import { readFlags, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { readParamFormValue, trimWrittenText, type ParamFormValues } from "./form-values.ts";

const MESSAGE_PARAM_NAMES = ["message", "query", "question", "input", "prompt"];
const MESSAGE_FLAGS = ["--message", "-m", "--query", "--question", "--input", "--prompt"];

/** Whether it is asked for in the form itself, and not among the choices that go along. */
export function isMainParam({ panel }: WorkflowParamDefinition): boolean {
  return panel !== "auxiliary" && panel !== "quick";
}

/** The one text that a form asks for, beside files, is the message, whatever it is called. */
export function findMessageParam(
  params: WorkflowParamDefinition[] = [],
): WorkflowParamDefinition | undefined {
  const main = params.filter((param) => isMainParam(param) && param.type !== "file");
  const isAlone = main.length === 1 && isConversationTextParam(main[0]!);
  return isAlone ? main[0] : findNamedMessageParam(params);
}

export function findNamedMessageParam(
  params: WorkflowParamDefinition[],
): WorkflowParamDefinition | undefined {
  for (const name of MESSAGE_PARAM_NAMES) {
    const param = params.find((candidate) => candidate.name === name);
    if (param) return param;
  }
  return params.find((param) => param.type === "positional");
}

/** Whether the user can write what they want for it, in a box as for a message. */
export function isConversationTextParam({
  type = "string",
  control = "text",
}: WorkflowParamDefinition): boolean {
  return ["string", "positional"].includes(type) && ["text", "textarea"].includes(control);
}

export function readMessageTextFromArgs(
  params: WorkflowParamDefinition[] = [],
  args: string[],
): string {
  const message = findMessageParam(params);
  const messageFlags = [...MESSAGE_FLAGS, ...(message ? readFlags(message) : [])];
  const flagged = args.find(
    (text, index) => index > 0 && messageFlags.includes(args[index - 1]!) && text.trim() !== "",
  );
  if (flagged !== undefined) return flagged;
  if (message && message.type !== "positional") return "";

  const valueFlags = params.filter((param) => param.type !== "boolean").flatMap(readFlags);
  for (let index = 0; index < args.length; index += 1) {
    const arg = args[index]!;
    if (MESSAGE_FLAGS.includes(arg) || valueFlags.includes(arg)) index += 1;
    else if (!arg.startsWith("-")) return arg.trim();
  }
  return "";
}

/** What the transcript shows as the user's message. */
export function readConversationMessageText(
  params: WorkflowParamDefinition[],
  inputMode: "form" | "raw",
  values: ParamFormValues,
  argsText: string,
  args: string[],
): string {
  if (params.length === 0) return argsText;
  const message = findMessageParam(params);
  if (inputMode === "form" && message) {
    return trimWrittenText(readParamFormValue(values, message.name));
  }
  return readMessageTextFromArgs(params, args) || argsText.trim() || args.join(" ");
}
