/** Where a local store keeps what. Names become base64url segments, so none can leave the root. */
import path from "node:path";

import { createInvalidKVInputError } from "../identity.ts";
import type { WorkflowKVNamespaceInput, WorkflowKVStoreInput } from "../types.ts";

const ENTRY_SUFFIX = ".json";
const METADATA_SUFFIX = ".meta.json";

export function normalizeLocalKVRootDir(rootDir: unknown): string {
  const trimmed = typeof rootDir === "string" ? rootDir.trim() : "";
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

export function resolveLocalKVEntryPath(rootDir: string, input: WorkflowKVStoreInput): string {
  const filename = encodePathSegment(input.key) + ENTRY_SUFFIX;
  return resolveLocalKVPath(rootDir, ...namespaceSegments(input), filename);
}

export function resolveLocalKVMetadataPath(entryPath: string): string {
  return entryPath.slice(0, -ENTRY_SUFFIX.length) + METADATA_SUFFIX;
}

export function resolveLocalKVNamespaceLockPath(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
): string {
  return resolveLocalKVPath(
    rootDir,
    ".locks",
    "namespaces",
    ...namespaceSegments(namespace),
    "lock",
  );
}

function namespaceSegments(namespace: WorkflowKVNamespaceInput): string[] {
  switch (namespace.scope) {
    case "global":
      return ["global"];
    case "workflow":
      return ["workflow", encodePathSegment(namespace.workflowName)];
    case "conversation":
      return [
        "conversation",
        encodePathSegment(namespace.workflowName),
        encodePathSegment(namespace.conversationId),
      ];
  }
}

export function encodePathSegment(text: string): string {
  return Buffer.from(text, "utf8").toString("base64url");
}

/** The text of a name that the store gave; nothing for any other name. */
export function decodePathSegment(segment: string): string | undefined {
  const text = Buffer.from(segment, "base64url").toString("utf8");
  const isOurs = text !== "" && text === text.trim() && encodePathSegment(text) === segment;
  return isOurs ? text : undefined;
}

export function decodeLocalKVEntryFilename(filename: string): string | undefined {
  return filename.endsWith(ENTRY_SUFFIX)
    ? decodePathSegment(filename.slice(0, -ENTRY_SUFFIX.length))
    : undefined;
}
