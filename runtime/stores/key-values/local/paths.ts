/** Where a local store keeps what. Names become base64url segments, so none can leave the root. */
import { hash } from "node:crypto";
import { existsSync, readdirSync } from "node:fs";
import type { Dirent } from "node:fs";
import path from "node:path";

import { isRecord, readTrimmedString } from "@orvanta/shared/json";

import {
  createInvalidKVInputError,
  createKVEntryIdentity,
  isSameKVNamespace,
  normalizeWorkflowKVStoreInput,
} from "../identity.ts";
import type { WorkflowKVNamespaceInput, WorkflowKVStoreInput } from "../types.ts";
import { isMissingPathError, readLocalKVJsonFile } from "./files.ts";

const ENTRY_SUFFIX = ".json";
const METADATA_SUFFIX = ".meta.json";
/** Names that differ in capitals alone are one there, and different texts get such names. */
const IGNORES_CAPITALS = process.platform === "win32" || process.platform === "darwin";
/** Begins what is no encoded name: none of those has this letter. */
const UNENCODED_PREFIX = "~";
const MAX_FILENAME_LENGTH = 255;
/** The longest name of a file is that of a summary being written. */
const MAX_KEY_SEGMENT_LENGTH =
  MAX_FILENAME_LENGTH - `${METADATA_SUFFIX}.4194304.zzzzzzzz.zzzzzz.tmp`.length;
const LONG_KEY_FILENAME = /^~[0-9a-f]{64}\.json$/;

export function normalizeLocalKVRootDir(rootDir: unknown): string {
  const trimmed = readTrimmedString(rootDir);
  if (trimmed) return path.resolve(trimmed);
  throw createInvalidKVInputError("Local workflow KV rootDir must be a non-empty path.");
}

export function resolveLocalKVPath(rootDir: string, ...parts: string[]): string {
  const resolved = path.resolve(rootDir, ...parts);
  const relative = path.relative(rootDir, resolved);
  const isInside =
    relative !== "" &&
    relative !== ".." &&
    !relative.startsWith(`..${path.sep}`) &&
    !path.isAbsolute(relative);
  if (isInside) return resolved;
  throw createInvalidKVInputError("Local workflow KV path must remain inside rootDir.");
}

/**
 * Where an entry lies, or will. Where another one holds its name already, that is a folder beside it
 * which is named after the capitals of the entry. The caller holds the lock of the namespace, which
 * such entries share.
 */
export function resolveLocalKVEntryPath(rootDir: string, input: WorkflowKVStoreInput): string {
  const name = createEntryName(input);
  const entryPath = resolveLocalKVPath(rootDir, name);
  if (!IGNORES_CAPITALS) return entryPath;
  const { dir, base } = path.parse(name);
  const ownPath = resolveLocalKVPath(rootDir, dir, UNENCODED_PREFIX + describeCapitals(name), base);
  const holder = readHolder(entryPath, name);
  const isTaken = holder ? createEntryName(holder) !== name : existsSync(ownPath);
  return isTaken ? ownPath : entryPath;
}

function createEntryName(input: WorkflowKVStoreInput): string {
  return path.join(...namespaceSegments(input), encodeKey(input) + ENTRY_SUFFIX);
}

/** Different for any two names that are the same without their capitals, and itself without any. */
function describeCapitals(name: string): string {
  const bits = name.replace(/[^]/g, (letter) => (/[A-Z]/.test(letter) ? "1" : "0"));
  return BigInt(`0b${bits}`).toString(36);
}

/** The entry that a file holds, if it can have got this name; nothing for a damaged file. */
function readHolder(entryPath: string, name: string): WorkflowKVStoreInput | undefined {
  // The summary is small, but missing where its writer was killed.
  for (const file of [resolveLocalKVMetadataPath(entryPath), entryPath]) {
    const content = readLocalKVJsonFile(file)?.content;
    if (!isRecord(content)) continue;
    try {
      const holder = normalizeWorkflowKVStoreInput(content as unknown as WorkflowKVStoreInput);
      if (createEntryName(holder).toLowerCase() === name.toLowerCase()) return holder;
    } catch {
      // It names no entry.
    }
  }
  return undefined;
}

export function resolveLocalKVMetadataPath(entryPath: string): string {
  return entryPath.slice(0, -ENTRY_SUFFIX.length) + METADATA_SUFFIX;
}

/** Namespaces whose names differ in capitals alone have one lock where the system ignores those. */
export function resolveLocalKVNamespaceLockPath(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
): string {
  const name = path.join(...namespaceSegments(namespace), "lock");
  const lockName = IGNORES_CAPITALS ? name.toLowerCase() : name;
  return resolveLocalKVPath(rootDir, ".locks", "namespaces", lockName);
}

function namespaceSegments(namespace: WorkflowKVNamespaceInput): string[] {
  switch (namespace.scope) {
    case "global":
      return ["global"];
    case "workflow":
      return ["workflow", encodeName("workflow name", namespace.workflowName)];
    case "conversation":
      return [
        "conversation",
        encodeName("workflow name", namespace.workflowName),
        encodeName("conversation id", namespace.conversationId),
      ];
  }
}

/** A key may be as long as the address of a page. Then its file has a name from which nobody can read it. */
function encodeKey({ key }: WorkflowKVStoreInput): string {
  const segment = encodePathSegment(key);
  return segment.length <= MAX_KEY_SEGMENT_LENGTH
    ? segment
    : UNENCODED_PREFIX + hash("sha256", key);
}

/** Refuses what the file system would: its own message tells nobody what is too long. */
function encodeName(what: string, text: string): string {
  const segment = encodePathSegment(text);
  if (segment.length <= MAX_FILENAME_LENGTH) return segment;
  // Four characters stand for three bytes.
  const maxBytes = Math.floor((MAX_FILENAME_LENGTH * 3) / 4);
  throw createInvalidKVInputError(
    `Workflow KV ${what} is too long: it has ${Buffer.byteLength(text)} bytes, and ${maxBytes} are possible: "${text}".`,
  );
}

function encodePathSegment(text: string): string {
  return Buffer.from(text, "utf8").toString("base64url");
}

/** The text of a name that the store gave; nothing for any other name. */
function decodePathSegment(segment: string): string | undefined {
  const text = Buffer.from(segment, "base64url").toString("utf8");
  const isOurs = text !== "" && text === text.trim() && encodePathSegment(text) === segment;
  return isOurs ? text : undefined;
}

function decodeLocalKVEntryFilename(filename: string): string | undefined {
  return filename.endsWith(ENTRY_SUFFIX)
    ? decodePathSegment(filename.slice(0, -ENTRY_SUFFIX.length))
    : undefined;
}

/** Every entry that has a file. Whatever else lies in the directories is passed over. */
export function* listLocalKVEntryInputs(rootDir: string): Generator<WorkflowKVStoreInput> {
  yield* listKeys(rootDir, { scope: "global" }, "global");
  for (const [workflowDir, workflowName] of listNames(rootDir, "workflow")) {
    yield* listKeys(rootDir, { scope: "workflow", workflowName }, workflowDir);
  }
  for (const [workflowDir, workflowName] of listNames(rootDir, "conversation")) {
    for (const [conversationDir, conversationId] of listNames(rootDir, workflowDir)) {
      const namespace = { scope: "conversation", workflowName, conversationId } as const;
      yield* listKeys(rootDir, namespace, conversationDir);
    }
  }
}

/** Every namespace that has an entry. */
export function listLocalKVNamespaces(rootDir: string): Iterable<WorkflowKVNamespaceInput> {
  const namespaces = new Map<string, WorkflowKVNamespaceInput>();
  for (const { key: _key, ...namespace } of listLocalKVEntryInputs(rootDir)) {
    namespaces.set(createKVEntryIdentity({ ...namespace, key: "" }), namespace);
  }
  return namespaces.values();
}

/** The entries of one namespace. */
export function listLocalKVNamespaceInputs(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
): WorkflowKVStoreInput[] {
  const inputs = listKeys(rootDir, namespace, path.join(...namespaceSegments(namespace)));
  return [...inputs].filter((input) => isSameKVNamespace(input, namespace));
}

function* listKeys(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
  directory: string,
): Generator<WorkflowKVStoreInput> {
  for (const item of readDirectory(rootDir, directory)) {
    const itemPath = path.join(directory, item.name);
    if (IGNORES_CAPITALS && item.isDirectory() && item.name.startsWith(UNENCODED_PREFIX)) {
      yield* listKeys(rootDir, namespace, itemPath);
    }
    if (!item.isFile()) continue;
    const key = decodeLocalKVEntryFilename(item.name);
    const isLongKey = LONG_KEY_FILENAME.test(item.name);
    if (!key && !isLongKey) continue;
    // Folders and files may have got their names from other entries.
    const name = path.join(...namespaceSegments(namespace), item.name);
    const holder =
      IGNORES_CAPITALS || isLongKey ? readHolder(path.join(rootDir, itemPath), name) : undefined;
    if (holder) yield holder;
    else if (key) yield { ...namespace, key };
  }
}

function* listNames(rootDir: string, directory: string): Generator<[path: string, name: string]> {
  for (const item of readDirectory(rootDir, directory)) {
    const name = item.isDirectory() && decodePathSegment(item.name);
    if (name) yield [path.join(directory, item.name), name];
  }
}

function readDirectory(rootDir: string, directory: string): Dirent[] {
  try {
    return readdirSync(path.join(rootDir, directory), { withFileTypes: true });
  } catch (error) {
    if (isMissingPathError(error)) return [];
    throw error;
  }
}
