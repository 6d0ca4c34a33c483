/** The composer of projects that ask for no more than a message and its files. */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowConversationDefinition } from "orvanta";
import {
  argsToText,
  formValuesToArgs,
  isImageFileReference,
  parseFileParamReferences,
  serializeFileParamReferences,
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

/** The arguments that the runtime reads a default input from, with the choices that go along. */
export function buildDefaultConversationArgs({
  message,
  attachments,
  params,
  values,
}: {
  message: string;
  attachments: WorkflowFileReference[];
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
}): string[] {
  const images = attachments.filter(isImageFileReference);
  const files = attachments.filter((file) => !isImageFileReference(file));
  const texts = [
    ["--message", message.trim()],
    ["--images", serializeFileParamReferences(images)],
    ["--files", serializeFileParamReferences(files)],
  ] as const;
  const flagged = params.filter(({ flag, type }) => flag && type !== "positional");
  return [
    ...texts.flatMap(([flag, text]) => (text ? [flag, text] : [])),
    ...formValuesToArgs(flagged, values),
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
