/** Finds and reads references to managed files in records that may hold anything. */
import { readFileReference, readFileReferences } from "@orvanta/shared/conversations";
import { isRecord, looksLikeJson, readFilledString } from "@orvanta/shared/json";
import { parseJson } from "./columns.ts";
import type { StoredFileReference } from "./types.ts";

const MAX_SEARCH_DEPTH = 8;

export function normalizeWorkflowFileReference(value: unknown): StoredFileReference {
  const reference = readWorkflowFileReference(value);
  if (!reference) throw new Error("Invalid workflow file reference.");
  return reference;
}

/** The valid references of a list; absent when there is none. */
export function normalizeWorkflowFileReferences(value: unknown): StoredFileReference[] | undefined {
  return readFileReferences(value, readWorkflowFileReference);
}

/**
 * The file references anywhere in the values, also in texts that hold JSON, as the values of file
 * parameters do. Of several with one id the first counts.
 */
export function collectWorkflowFileReferences(values: unknown[]): StoredFileReference[] {
  const found = new Map<string, StoredFileReference>();

  const visit = (value: unknown, depth: number): void => {
    if (depth > MAX_SEARCH_DEPTH) return;
    if (typeof value === "string") {
      if (looksLikeJson(value)) visit(parseJson(value), depth + 1);
    } else if (Array.isArray(value)) {
      for (const element of value) visit(element, depth + 1);
    } else if (isRecord(value)) {
      if (isFileReference(value)) {
        const reference = readWorkflowFileReference(value);
        if (!reference) return;
        if (!found.has(reference.id)) found.set(reference.id, reference);
      }
      for (const member of Object.values(value)) visit(member, depth + 1);
    }
  };

  for (const value of values) visit(value, 0);
  return [...found.values()];
}

/** Whether an object that was found somewhere in a record stands for a managed file. */
export function isFileReference(value: Record<string, unknown>): boolean {
  return typeof value.id === "string" && (value.storage === "local" || value.id.startsWith("wf_"));
}

function readWorkflowFileReference(value: unknown): StoredFileReference | undefined {
  const reference = readFileReference(value);
  if (!reference || reference.id.trim() === "") return undefined;
  const { id, name, size } = reference;
  return {
    ...reference,
    name: readFilledString(name) ?? id,
    size: Math.max(Math.round(size), 0),
  };
}
