/** A file parameter keeps references to managed files in its value, as the JSON text of a list. */
import {
  readFileReference,
  type StoredFileReference as WorkflowFileReference,
} from "@orvanta/shared/conversations";
import { isRecord, readRawString, tryParseJson } from "@orvanta/shared/json";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";

/** Text that holds no references is no file. */
export function parseFileParamReferences(text = ""): WorkflowFileReference[] {
  return normalizeFileParamReferences(tryParseJson(text));
}

/** Reads a list, or the single record that older values hold. */
export function normalizeFileParamReferences(value: unknown): WorkflowFileReference[] {
  return [value].flat().flatMap((item) => normalizeFileParamReference(item) ?? []);
}

/** Only managed files: a path or an address that came in from elsewhere is refused. */
export function normalizeFileParamReference(value: unknown): WorkflowFileReference | undefined {
  if (!isRecord(value)) return undefined;
  const reference = readFileReference(value);
  if (!reference || reference.storage !== value.storage) return undefined;
  return { ...reference, createdAt: readRawString(value.createdAt) ?? reference.createdAt };
}

export function serializeFileParamReferences(references: WorkflowFileReference[]): string {
  return references.length === 0 ? "" : JSON.stringify(references);
}

/** An added reference takes the place of the one with its id. */
export function mergeFileReferences(
  current: WorkflowFileReference[],
  added: WorkflowFileReference[],
): WorkflowFileReference[] {
  const merged = new Map([...current, ...added].map((reference) => [reference.id, reference]));
  return [...merged.values()];
}

/**
 * The value of a file parameter with more files. One that takes a single file has the new one, and files that are
 * done with give way.
 */
export function addFilesToParam(
  { multiple }: WorkflowParamDefinition,
  value: string,
  added: WorkflowFileReference[],
  isDone = false,
): string {
  const kept = isDone ? [] : parseFileParamReferences(value);
  return serializeFileParamReferences(
    multiple === false ? added.slice(0, 1) : mergeFileReferences(kept, added),
  );
}

/** Files stand behind all other arguments, so that a message stays readable while it is edited. */
export function replaceFileParamArgs(
  args: string[],
  { flag, shortFlag }: WorkflowParamDefinition,
  references: WorkflowFileReference[],
): string[] {
  if (!flag) return args;
  const kept: string[] = [];
  for (let index = 0; index < args.length; index += 1) {
    if (args[index] === flag || args[index] === shortFlag) index += 1;
    else kept.push(args[index]!);
  }
  return references.length === 0 ? kept : [...kept, flag, serializeFileParamReferences(references)];
}

export function isImageFileReference({
  kind,
  mimeType,
}: Pick<WorkflowFileReference, "kind" | "mimeType">): boolean {
  return kind === "image" || mimeType.startsWith("image/");
}

export function formatFileSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes < 0) return "0 B";
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`;
}
