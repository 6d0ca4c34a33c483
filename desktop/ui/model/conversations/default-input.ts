/** The composer of projects that ask for no more than a message and its files. */
import { listRunFlags, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowConversationDefinition } from "orvanta";
import {
  argsToText,
  findNamedMessageParam,
  formValuesToArgs,
  isConversationTextParam,
  isImageFileReference,
  isRememberedParam,
  parseFileParamReferences,
  readParamFormValue,
  serializeFileParamReferences,
  trimWrittenText,
  type ParamFormValues,
} from "../params/index.ts";
import type { WorkflowFileReference } from "./types.ts";

/** Which files go with a message. */
export interface DefaultInput {
  images: boolean;
  files: boolean;
}

/** Nothing for a project that asks for arguments of its own. */
export function readDefaultInput({ defaultInput }: WorkflowConversationDefinition = {}):
  DefaultInput | undefined {
  if (!defaultInput || defaultInput.enabled === false) return undefined;
  const { images, files } = defaultInput.attachments ?? {};
  return { images: images === true, files: files === true };
}

/** What the box of a default input fills by itself. */
const INPUT_FLAGS = ["--message", "--images", "--files"];

/** A positional one may have such a flag too, but the run reads it by its place. */
function isFilledByBox(param: WorkflowParamDefinition): boolean {
  const { type, flag = "" } = param;
  return type !== "positional" && !isRememberedParam(param) && INPUT_FLAGS.includes(flag);
}

/** The project's own question for the message, where none of its parameters is called as the runtime calls it. */
function findQuestion(params: WorkflowParamDefinition[]): WorkflowParamDefinition | undefined {
  if (listRunFlags(params).includes("--message")) return undefined;
  return findNamedMessageParam(
    params.filter((param) => !isRememberedParam(param) && isConversationTextParam(param)),
  );
}

/** What a project asks for beside the message and its files: it all stands among the choices that go along. */
export function listParamsBesideMessage(
  params: WorkflowParamDefinition[],
): WorkflowParamDefinition[] {
  const question = findQuestion(params);
  return params
    .filter((param) => param !== question && !isFilledByBox(param))
    .map((param) => (isRememberedParam(param) ? param : { ...param, panel: "auxiliary" }));
}

/** The arguments that the runtime reads a default input from, and the project its own parameters. */
export function buildDefaultConversationArgs({
  message,
  attachments,
  params,
  values,
}: {
  message: string;
  attachments: WorkflowFileReference[];
  /** All that the project declares. */
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
}): string[] {
  const images = attachments.filter(isImageFileReference);
  const files = attachments.filter((file) => !isImageFileReference(file));
  const texts = [
    ["--message", trimWrittenText(message)],
    ["--images", serializeFileParamReferences(images)],
    ["--files", serializeFileParamReferences(files)],
  ] as const;
  const question = findQuestion(params);
  const told = question ? { ...values, [question.name]: message } : values;
  const asked = params.filter((param) => !isFilledByBox(param));
  const positionals = asked.filter(({ type }) => type === "positional");
  const flagged = asked.filter(({ flag, type }) => flag && type !== "positional");
  return [
    // In front of flags that the project may not know: it would take them for these.
    ...positionals.map(({ name }) => trimWrittenText(readParamFormValue(told, name))),
    ...texts.flatMap(([flag, text]) => (text ? [flag, text] : [])),
    ...formValuesToArgs(flagged, told),
  ];
}

/** What was sent with these arguments. Those of a project that asks for its own are told as they are. */
export function readConversationArgs(args: string[]) {
  const readValue = (flag: string) => {
    const place = args.indexOf(flag);
    return place < 0 ? undefined : args[place + 1];
  };
  const attachments = ["--images", "--files"].flatMap((flag) =>
    parseFileParamReferences(readValue(flag)),
  );
  const isDefaultInput = attachments.length > 0 || args.includes("--message");
  return {
    messageText: isDefaultInput ? (readValue("--message") ?? "") : argsToText(args),
    attachments,
  };
}
