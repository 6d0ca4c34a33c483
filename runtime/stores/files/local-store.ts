import { readFile, stat } from "node:fs/promises";
import path from "node:path";

import { WorkflowError } from "../../base/errors/index.ts";
import { normalizeWorkflowFileReference } from "./references.ts";
import { createResolvedWorkflowFile } from "./resolved-file.ts";
import type { WorkflowFileReference, WorkflowFileStore } from "./types.ts";

export interface LocalWorkflowFileStoreOptions {
  /** Where managed files lie, and where relative paths begin. */
  rootDir?: string;
  /** Files may then lie anywhere on the disk. Default false. */
  allowAbsolutePaths?: boolean;
}

/** Finds files on this machine's disk: managed ones by their id, others by their path. */
export function createLocalWorkflowFileStore(
  options: LocalWorkflowFileStoreOptions = {},
): WorkflowFileStore {
  return {
    async resolveFile(value) {
      const reference = normalizeWorkflowFileReference(value);
      const filePath = resolveReferencePath(
        value as Partial<WorkflowFileReference>,
        reference,
        options,
      );
      const status = await stat(filePath).catch((cause: unknown) => {
        throw createMissingFileError(reference, cause);
      });
      if (!status.isFile()) {
        throw createFileError(reference, `Workflow file "${reference.name}" is not a file.`);
      }
      const size = reference.size || status.size;
      return createResolvedWorkflowFile({ ...reference, size }, () => readFile(filePath));
    },
  };
}

function resolveReferencePath(
  { storage }: Partial<WorkflowFileReference>,
  reference: WorkflowFileReference,
  options: LocalWorkflowFileStoreOptions,
): string {
  if (storage === "url") {
    throw createFileError(reference, "URL workflow files cannot be read by the local file store.");
  }
  // A record that doesn't say where its file lies means a managed one, whatever its normal form.
  return storage === "path" || reference.path
    ? resolveNamedPath(reference, options)
    : resolveManagedPath(reference, options);
}

function resolveNamedPath(
  reference: WorkflowFileReference,
  { rootDir, allowAbsolutePaths = false }: LocalWorkflowFileStoreOptions,
): string {
  const filePath = reference.path ?? reference.id;
  if (path.isAbsolute(filePath) && !allowAbsolutePaths) {
    throw createFileError(
      reference,
      "Absolute workflow file paths are not enabled for this runtime.",
    );
  }
  if (!rootDir) return filePath;
  const resolved = path.resolve(rootDir, filePath);
  const isInside = resolved.startsWith(path.join(path.resolve(rootDir), path.sep));
  if (isInside || allowAbsolutePaths) return resolved;
  throw createMissingFileError(reference);
}

function resolveManagedPath(
  reference: WorkflowFileReference,
  { rootDir }: LocalWorkflowFileStoreOptions,
): string {
  const { id } = reference;
  if (!rootDir) throw createFileError(reference, "Workflow file store root is not configured.");
  // Ids come from outside. One that is more than a single segment would lead out of the store.
  if (id === "." || id === ".." || path.basename(id) !== id) {
    throw createMissingFileError(reference);
  }
  return path.join(rootDir, id, "content");
}

function createMissingFileError(reference: WorkflowFileReference, cause?: unknown): WorkflowError {
  return createFileError(reference, `Workflow file "${reference.name}" does not exist.`, cause);
}

function createFileError(
  { id: fileId }: WorkflowFileReference,
  message: string,
  cause?: unknown,
): WorkflowError {
  return new WorkflowError({ type: "input_validation", message, metadata: { fileId }, cause });
}
