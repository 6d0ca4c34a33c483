/*
 * Turns loosely written input into complete file references. Parsing breaks lists and JSON text
 * down until single records or paths remain: records are normalized, while a path gets a reference
 * of its own, with its type guessed from the extension. The disk isn't touched, so a reference
 * says nothing about whether its file exists.
 */
import path from "node:path";

import { isRecord, tryParseJson, readTrimmedString } from "@orvanta/shared/json";

import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowFileKind, WorkflowFileReference, WorkflowFileStorage } from "./types.ts";

const STORAGES: readonly unknown[] = ["local", "server", "path", "url"];
const KINDS: readonly unknown[] = ["image", "file"];

export const UNKNOWN_MIME_TYPE = "application/octet-stream";

/**
 * Keys are lower case and keep the dot, as guessMimeType looks them up.
 */
const MIME_TYPES = new Map([
  [".png", "image/png"],
  [".jpg", "image/jpeg"],
  [".jpeg", "image/jpeg"],
  [".webp", "image/webp"],
  [".gif", "image/gif"],
  [".svg", "image/svg+xml"],
  [".json", "application/json"],
  [".txt", "text/plain"],
  [".md", "text/plain"],
  [".pdf", "application/pdf"],
  [".csv", "text/csv"],
  [".html", "text/html"],
  [".xml", "application/xml"],
  [".zip", "application/zip"],
  [".docx", "application/vnd.openxmlformats-officedocument.wordprocessingml.document"],
  [".xlsx", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"],
  [".pptx", "application/vnd.openxmlformats-officedocument.presentationml.presentation"],
  [".mp3", "audio/mpeg"],
  [".wav", "audio/wav"],
  [".m4a", "audio/mp4"],
  [".ogg", "audio/ogg"],
  [".mp4", "video/mp4"],
  [".mov", "video/quicktime"],
  [".webm", "video/webm"],
]);

/** What is missing in a reference is filled in; only a missing id makes a value no reference. */
export function normalizeWorkflowFileReference(value: unknown): WorkflowFileReference {
  // Anything that isn't a record is treated as an empty one, so it fails below with the same error
  // as a missing id.
  const record = isRecord(value) ? value : {};
  const id = readTrimmedString(record.id);
  if (!id) {
    throw new WorkflowError({
      type: "input_validation",
      message: "Workflow file reference must be an object with a non-empty id.",
    });
  }
  // The type isn't guessed from the name here: a record with only the id "b.png" stays
  // "application/octet-stream" and of kind "file".
  const mimeType = readTrimmedString(record.mimeType) ?? UNKNOWN_MIME_TYPE;
  // 12.6 becomes 13; NaN, infinities and non-numbers become 0, as do negative sizes below. The
  // local store takes 0 as unknown and uses the size on disk.
  const size = Number.isFinite(record.size) ? Math.round(record.size as number) : 0;
  // Only the fields named here are carried over. The fallback storage "path" hides that none was
  // given, which is why the local store also looks at the value before it was normalized.
  return {
    id,
    name: readTrimmedString(record.name) ?? id,
    mimeType,
    size: Math.max(size, 0),
    kind: KINDS.includes(record.kind) ? (record.kind as WorkflowFileKind) : kindOf(mimeType),
    storage: STORAGES.includes(record.storage)
      ? (record.storage as WorkflowFileStorage)
      : readTrimmedString(record.url)
        ? "url"
        : "path",
    ...readTexts(record, "workflowId", "conversationId"),
    createdAt: readTrimmedString(record.createdAt) ?? new Date().toISOString(),
    ...readTexts(record, "url", "path"),
  };
}

/** Reads the files of an argument or a node input: references, their JSON text, or paths. */
export function parseWorkflowFileReferences(value: unknown): WorkflowFileReference[] {
  if (value === undefined || value === null) return [];
  if (Array.isArray(value)) {
    // A string in a list is parsed like a single argument, so it may add several references or,
    // when blank, none.
    return value.flatMap((file) =>
      typeof file === "string"
        ? parseWorkflowFileReferences(file)
        : normalizeWorkflowFileReference(file),
    );
  }
  if (typeof value !== "string") return [normalizeWorkflowFileReference(value)];

  const text = value.trim();
  if (text === "") return [];
  // Only text that opens like an object or a list is tried as JSON, so a file named "123" or
  // "true" remains a path. Text that fails to parse is a path too.
  const parsed = /^[{[]/.test(text) ? tryParseJson(text) : undefined;
  return parsed === undefined
    ? [createPathWorkflowFileReference(text)]
    : parseWorkflowFileReferences(parsed);
}

/**
 * The path serves as id as well, and the path field makes the local store look there instead of
 * among managed files.
 */
export function createPathWorkflowFileReference(filePath: string): WorkflowFileReference {
  const mimeType = guessMimeType(filePath);
  return {
    id: filePath,
    name: path.basename(filePath),
    mimeType,
    size: 0,
    kind: kindOf(mimeType),
    storage: "path",
    createdAt: new Date().toISOString(),
    path: filePath,
  };
}

/**
 * "photos/Me.PNG" gives ".PNG", then ".png" and "image/png". A name without an extension gets the
 * unknown type.
 */
export function guessMimeType(fileName: string): string {
  return MIME_TYPES.get(path.extname(fileName).toLowerCase()) ?? UNKNOWN_MIME_TYPE;
}

export function kindOf(mimeType: string): WorkflowFileKind {
  return mimeType.startsWith("image/") ? "image" : "file";
}

function readTexts<Name extends string>(
  record: Record<string, unknown>,
  ...names: Name[]
): { [name in Name]?: string } {
  const texts: { [name in Name]?: string } = {};
  for (const name of names) {
    const text = readTrimmedString(record[name]);
    // Blank or missing texts leave no key at all, so spreading the result adds no undefined
    // fields.
    if (text) texts[name] = text;
  }
  return texts;
}
