/**
 * What messages and waiting inputs consist of, and as much of their reading as host and page do alike. The host reads
 * what it has stored itself and repairs it; the page reads an answer and refuses what would mislead.
 */
import { definedFields, isRecord, readNumber, readRawString } from "@orvanta/shared/json";
import { normalizeIsoString } from "@orvanta/shared/records";

/** A managed file as the desktop keeps it: its content lies on this machine or on the server. */
export interface StoredFileReference {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  kind: "image" | "file";
  storage: "local" | "server";
  workflowId?: string;
  conversationId?: string;
  createdAt: string;
}

const MESSAGE_STATUSES = ["queued", "running", "success", "failed"] as const;

export type ConversationMessageStatus = (typeof MESSAGE_STATUSES)[number];

/** An input that waits for its turn in a conversation. */
export interface ConversationQueuedInput {
  id: string;
  args: string[];
  messageText: string;
  attachments?: StoredFileReference[];
  createdAt: string;
  updatedAt: string;
}

/** Reads a list of files by the reader's own rule; none is absent. */
type ReadFiles = (value: unknown) => StoredFileReference[] | undefined;

/** The part of a message that has one rule. Its role, items, times and usage are the reader's. */
export function readMessageFields(value: Record<string, unknown>, readFiles: ReadFiles) {
  return {
    content: readRawString(value.content) ?? "",
    status: MESSAGE_STATUSES.find((status) => status === value.status) ?? "success",
    runId: readRawString(value.runId),
    requestId: readRawString(value.requestId),
    attachments: readFiles(value.attachments),
  };
}

export function readQueuedInput(
  value: unknown,
  readFiles: ReadFiles,
): ConversationQueuedInput | undefined {
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, args } = value;
  const createdAt = normalizeIsoString(value.createdAt);
  return definedFields({
    id,
    args: Array.isArray(args) ? args.map(String) : [],
    messageText: readRawString(value.messageText) ?? "",
    attachments: readFiles(value.attachments),
    createdAt,
    updatedAt: normalizeIsoString(value.updatedAt, createdAt),
  });
}

export function readFileReference(value: unknown): StoredFileReference | undefined {
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, workflowId, conversationId } = value;
  const mimeType = readRawString(value.mimeType) ?? "application/octet-stream";
  return {
    id,
    name: readRawString(value.name) ?? id,
    mimeType,
    size: readNumber(value.size) ?? 0,
    kind: value.kind === "image" || mimeType.startsWith("image/") ? "image" : "file",
    storage: value.storage === "server" ? "server" : "local",
    ...(typeof workflowId === "string" && { workflowId }),
    ...(typeof conversationId === "string" && { conversationId }),
    createdAt: normalizeIsoString(value.createdAt),
  };
}

/** The values that can be read. */
export function keepValid<T>(values: unknown[], read: (value: unknown) => T | undefined): T[] {
  return values.map((value) => read(value)).filter((item) => item !== undefined);
}

/** The valid references of a list; absent when there is none. */
export function readFileReferences(
  value: unknown,
  read: (value: unknown) => StoredFileReference | undefined,
): StoredFileReference[] | undefined {
  const references = Array.isArray(value) ? keepValid(value, read) : [];
  return references.length > 0 ? references : undefined;
}
