/** What a publishing says. It is kept as a description and put into words each time it is shown. */
import {
  readOrvantaI18nDescriptor,
  translateDynamicKey,
  translateOrvantaI18nDescriptor,
  type MessageKey,
  type OrvantaI18nDescriptor,
} from "@orvanta/shared/i18n";
import { isRecord, readRawString } from "@orvanta/shared/json";
import type { PublishStep } from "./publish-progress.ts";

type TextKey = MessageKey<"desktop">;
type TextValues = Record<string, string | number | PublishText>;

export type PublishText =
  | { type: "i18n"; key: TextKey; values?: TextValues }
  | { type: "raw"; value: string }
  /** A failure that the server describes in any language, with its English words and the build's output. */
  | {
      type: "workflow-i18n";
      descriptor: OrvantaI18nDescriptor;
      fallback: string;
      details?: string[];
    };

export function createPublishI18nText(key: TextKey, values?: TextValues): PublishText {
  return { type: "i18n", key, ...(values && { values }) };
}

export function createPublishRawText(value: string): PublishText {
  return { type: "raw", value };
}

/** In the current language. */
export function formatPublishProgressText(text: PublishText): string {
  switch (text.type) {
    case "raw":
      return text.value;
    case "workflow-i18n": {
      const message = translateOrvantaI18nDescriptor(text.descriptor, text.fallback);
      return joinParagraphs([message, ...(text.details ?? [])]);
    }
    case "i18n": {
      const values = Object.entries(text.values ?? {}).map(([name, value]) => [
        name,
        typeof value === "object" ? formatPublishProgressText(value) : value,
      ]);
      return translateDynamicKey(text.key, "desktop", Object.fromEntries(values));
    }
  }
}

/** Of a failed answer of the server, with what its build has printed. */
export function createPublishFailureText(errMessage: string, data: unknown): PublishText {
  const details = readBuildOutput(data);
  const descriptor = readOrvantaI18nDescriptor(data);
  if (!descriptor) return createPublishRawText(joinParagraphs([errMessage, ...details]));
  return {
    type: "workflow-i18n",
    descriptor,
    fallback: errMessage,
    ...(details.length > 0 && { details }),
  };
}

function readBuildOutput(data: unknown): string[] {
  const build = isRecord(data) && isRecord(data.build) ? data.build : {};
  const [error = "", stderr, stdout = ""] = [build.error, build.stderr, build.stdout].map(
    readRawString,
  );
  return [error, stderr || stdout].filter(hasText);
}

function joinParagraphs(texts: string[]): string {
  return texts.filter(hasText).join("\n\n");
}

function hasText(text: string): boolean {
  return text.trim() !== "";
}

/** What the server does between the upload and a draft that can run. */
export type PreparationStage = keyof typeof STAGE_KEYS;

const STAGE_KEYS = {
  queued: "preparationStageQueued",
  extracting: "preparationStageExtracting",
  installing: "preparationStageInstalling",
  bundling: "preparationStageBundling",
  committing: "preparationStageCommitting",
} as const satisfies Record<string, TextKey>;

/** A newer server may know more stages, which go by their names. */
export function formatPreparationStage(stage: PreparationStage): PublishText {
  const key: TextKey | undefined = STAGE_KEYS[stage];
  return key ? createPublishI18nText(key) : createPublishRawText(stage);
}

const CANCELLED_KEYS: Record<PublishStep, [title: TextKey, message: TextKey]> = {
  saving: ["publishCancelledSaving", "publishCancelledSavingMessage"],
  uploading: ["publishCancelledUploading", "publishCancelledUploadingMessage"],
  preparing: ["publishCancelledPreparing", "publishCancelledPreparingMessage"],
  publishing: ["publishCancelledPublishing", "publishCancelledPublishingMessage"],
};

export function formatPublishCancelledTitle(step: PublishStep): PublishText {
  return createPublishI18nText(CANCELLED_KEYS[step][0]);
}

export function formatPublishCancelledMessage(step: PublishStep): PublishText {
  return createPublishI18nText(CANCELLED_KEYS[step][1]);
}
