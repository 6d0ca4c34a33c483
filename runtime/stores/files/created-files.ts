/** Stores that can also keep new files: through a creator of the caller's, or in a directory. */
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { readTrimmedString } from "@orvanta/shared/json";

import { WorkflowError } from "../../base/errors/index.ts";
import { createLocalWorkflowFileStore } from "./local-store.ts";
import {
  guessMimeType,
  kindOf,
  normalizeWorkflowFileReference,
  UNKNOWN_MIME_TYPE,
} from "./references.ts";
import type { WorkflowFileCreateInput, WorkflowFileReference, WorkflowFileStore } from "./types.ts";

const KIB = 1024;
const MIB = 1024 * KIB;
const MAX_NAME_LENGTH = 180;

/**
 * 50 * 1024 * 1024 = 52,428,800 bytes, used when a server store is given no maxBytes.
 */
export const DEFAULT_WORKFLOW_CREATED_FILE_LIMIT_BYTES = 50 * MIB;

/** Reads through one store and creates through another; without a creator nothing can be created. */
export function createWorkflowFileStore(
  options: {
    resolveStore?: Pick<WorkflowFileStore, "resolveFile">;
    createFile?(input: WorkflowFileCreateInput): Promise<unknown>;
  } = {},
): Required<WorkflowFileStore> {
  // The default reading store has no root, so it can follow paths but rejects references to
  // managed files.
  const { resolveStore = createLocalWorkflowFileStore({ allowAbsolutePaths: true }), createFile } =
    options;
  return {
    resolveFile: (reference) => resolveStore.resolveFile(reference),
    async createFile(input) {
      // A missing creator shows only when a file is to be created, so a store meant for reading
      // alone can do without one.
      if (!createFile) throw createWorkflowFileCreationUnavailableError();
      // A creator may answer anything. Normalizing fills the gaps in its answer and throws when
      // that has no id.
      return normalizeWorkflowFileReference(await createFile(input));
    },
  };
}

export function createWorkflowFileCreationUnavailableError(): WorkflowError {
  return new WorkflowError({
    type: "workflow_execution",
    message:
      "Workflow file creation requires server file storage. Run this workflow through the server, connect the App/CLI to a server, or inject a workflow file creator.",
  });
}

export interface ServerWorkflowFileStoreOptions {
  rootDir: string;
  workflowName: string;
  conversationId?: string;
  maxBytes?: number;
}

/** Keeps each new file in a folder of its own under the root, the bytes beside their reference. */
export function createServerWorkflowFileStore(
  options: ServerWorkflowFileStoreOptions,
): Required<WorkflowFileStore> {
  const { rootDir } = options;
  return createWorkflowFileStore({
    resolveStore: createLocalWorkflowFileStore({ rootDir, allowAbsolutePaths: true }),
    // The limit is checked before the first write, so a file that is too large leaves no folder
    // behind.
    async createFile(input) {
      const content = toBuffer(input.buffer);
      assertWithinLimit(input.name, content.byteLength, options.maxBytes);
      const reference = createManagedReference(input, content.byteLength, options);
      const directory = path.join(rootDir, reference.id);
      // The recursive option also creates the root when it doesn't exist yet.
      await mkdir(directory, { recursive: true });
      // The local store looks for managed bytes under exactly this name, so both must change
      // together.
      await writeFile(path.join(directory, "content"), content);
      await writeFile(
        path.join(directory, "metadata.json"),
        `${JSON.stringify(reference, null, 2)}\n`,
      );
      return reference;
    },
  });
}

function createManagedReference(
  input: WorkflowFileCreateInput,
  size: number,
  { workflowName, conversationId }: ServerWorkflowFileStoreOptions,
): WorkflowFileReference {
  // A UUID without its four hyphens leaves 32 hex digits. The id is thus a single path segment,
  // which the local store demands of managed files.
  const id = `wf_${crypto.randomUUID().replaceAll("-", "")}`;
  // Keeps the last path segment only: " ../up/data.json" becomes "data.json", and a blank name
  // becomes "file". The name is for display and for guessing the type; the folder on disk is named
  // by the id.
  const name = path.basename(readTrimmedString(input.name) ?? "file").slice(0, MAX_NAME_LENGTH);
  // Parameters and case are dropped: "Application/Octet-Stream; q=1" becomes
  // "application/octet-stream". That counts as no type given, so for "data.json" the extension
  // decides and yields "application/json".
  const givenType = input.mimeType?.split(";")[0]!.trim().toLowerCase();
  const mimeType = givenType && givenType !== UNKNOWN_MIME_TYPE ? givenType : guessMimeType(name);
  return normalizeWorkflowFileReference({
    id,
    name,
    mimeType,
    size,
    kind: input.kind ?? kindOf(mimeType),
    storage: "server",
    workflowId: workflowName,
    conversationId: readTrimmedString(input.conversationId) ?? conversationId,
    url: `/api/workflows/files/${encodeURIComponent(id)}`,
  });
}

function assertWithinLimit(
  name: string,
  size: number,
  maxBytes = DEFAULT_WORKFLOW_CREATED_FILE_LIMIT_BYTES,
): void {
  // The limit itself is still allowed: with maxBytes 3, three bytes pass and four are refused.
  if (size <= maxBytes) return;
  throw new WorkflowError({
    type: "input_validation",
    message: `Workflow file "${name}" exceeds ${formatLimit(maxBytes)} limit.`,
    metadata: { size, maxBytes },
  });
}

function formatLimit(bytes: number): string {
  if (bytes >= MIB) return `${Math.round(bytes / MIB)}MB`;
  if (bytes >= KIB) return `${Math.round(bytes / KIB)}KB`;
  return `${bytes}B`;
}

/**
 * A view is wrapped by its offset and byte length, so only its own window of the underlying memory
 * counts. Passing a Uint16Array straight to Buffer.from would instead cut each element down to one
 * byte.
 */
export function toBuffer(content: WorkflowFileCreateInput["buffer"]): Buffer {
  if (typeof content === "string") return Buffer.from(content);
  return ArrayBuffer.isView(content)
    ? Buffer.from(content.buffer, content.byteOffset, content.byteLength)
    : Buffer.from(content);
}
