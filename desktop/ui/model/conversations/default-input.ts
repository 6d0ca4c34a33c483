/** The composer of projects that ask for no more than a message and its files. */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowConversationDefinition } from "orvanta";
import {
  formValuesToArgs,
  isImageFileReference,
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
