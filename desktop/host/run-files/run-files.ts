/**
 * The files that runs of local projects take and make. Each has a folder of its own, named by its id, with
 * the bytes in "content" and its reference in "metadata.json"; the store knows which of them are in use.
 */
import {
  access,
  constants,
  copyFile,
  mkdir,
  readFile,
  rm,
  stat,
  writeFile,
} from "node:fs/promises";
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import { PageFile } from "../../shell/index.ts";
import {
  assertLocalWorkflowFileId,
  type HostStore,
  type StoredFileReference,
  type WorkflowFileRecord,
} from "../store/index.ts";

const MAX_FILE_BYTES = 50 * 1024 * 1024;

export interface RunFileHost {
  readonly store: Pick<
    HostStore,
    "getLocalDesktopStore" | "localWorkflowFilesRoot" | "withMigrationFileReferenceWrite"
  >;
}

/** What new files belong to. */
export interface RunFileOwner {
  workflowId: string;
  conversationId?: string;
}

interface RunFileContent {
  name: string;
  mimeType: string;
  content: Uint8Array;
}

export interface LocalWorkflowFile {
  metadata: StoredFileReference;
  dataUrl: string;
}

interface NewFile {
  name: string;
  mimeType: string;
  size: number;
  write(contentPath: string): Promise<void>;
}

/** Copies files that the user has chosen; folders among them are left out. */
export async function saveLocalWorkflowRunFiles(
  host: RunFileHost,
  owner: RunFileOwner,
  filePaths: readonly string[],
): Promise<StoredFileReference[]> {
  const { guessMimeType } = await import("orvanta/stores");
  const files: NewFile[] = [];
  for (const filePath of filePaths) {
    const status = await stat(filePath);
    if (!status.isFile()) continue;
    const name = path.basename(filePath);
    assertWithinLimit(name, status.size);
    files.push({
      name,
      mimeType: guessMimeType(filePath),
      size: status.size,
      write: (contentPath) => copyFile(filePath, contentPath),
    });
  }
  return saveFiles(host, owner, files);
}

/** Keeps bytes that were dropped or pasted into the page. */
export function saveLocalWorkflowRunFileBuffers(
  host: RunFileHost,
  owner: RunFileOwner,
  files: readonly RunFileContent[],
): Promise<StoredFileReference[]> {
  return saveFiles(
    host,
    owner,
    files.map(({ name, mimeType, content }) => ({
      name,
      mimeType,
      size: content.byteLength,
      write: (contentPath) => writeFile(contentPath, content),
    })),
  );
}

async function saveFiles(
  host: RunFileHost,
  { workflowId, conversationId }: RunFileOwner,
  files: readonly NewFile[],
): Promise<StoredFileReference[]> {
  const createdAt = new Date().toISOString();
  const saved: StoredFileReference[] = [];
  for (const { name, mimeType, size, write } of files) {
    assertWithinLimit(name, size);
    const id = `wf_${crypto.randomUUID().replaceAll("-", "")}`;
    const reference = {
      id,
      name,
      mimeType,
      size,
      kind: mimeType.startsWith("image/") ? "image" : "file",
      storage: "local",
      workflowId,
      ...(conversationId?.trim() && { conversationId: conversationId.trim() }),
      createdAt,
    };
    const folder = path.join(host.store.localWorkflowFilesRoot(), id);
    await mkdir(folder, { recursive: true });
    await write(path.join(folder, "content"));
    await writeFile(path.join(folder, "metadata.json"), `${JSON.stringify(reference, null, 2)}\n`);
    saved.push((await registerFile(host, reference)).metadata);
  }
  return saved;
}

/** A file with its content as the page can show it. */
export async function readLocalWorkflowRunFile(
  host: RunFileHost,
  fileId: string,
): Promise<LocalWorkflowFile> {
  const { metadata, mimeType, contentPath } = await locateFile(host, fileId);
  const content = await readFile(contentPath);
  return { metadata, dataUrl: `data:${mimeType};base64,${content.toString("base64")}` };
}

/** A file for the page to read by itself. */
export async function openLocalWorkflowRunFile(
  host: RunFileHost,
  fileId: string,
): Promise<PageFile> {
  const { metadata, mimeType, contentPath } = await locateFile(host, fileId);
  await access(contentPath, constants.R_OK); // The browser would take a missing one for empty.
  return new PageFile(contentPath, { name: metadata.name, mimeType });
}

async function locateFile(host: RunFileHost, fileId: string) {
  const id = assertLocalWorkflowFileId(fileId);
  const { metadata, storagePath } = await findFile(host, id);
  const userData = path.dirname(host.store.localWorkflowFilesRoot());
  return {
    metadata,
    mimeType: metadata.mimeType || "application/octet-stream",
    contentPath: path.resolve(userData, storagePath || createStoragePath(id)),
  };
}

/** Whatever still refers to the file loses it. */
export async function deleteLocalWorkflowRunFile(
  { store }: RunFileHost,
  fileId: string,
): Promise<{ id: string }> {
  const id = assertLocalWorkflowFileId(fileId);
  await store.withMigrationFileReferenceWrite(async (database) => {
    await rm(path.join(store.localWorkflowFilesRoot(), id), {
      recursive: true,
      force: true,
      maxRetries: 3,
    });
    database.deleteWorkflowFile(id);
  });
  return { id };
}

/** A file that a run has made is known by its folder alone, until somebody asks for it. */
async function findFile(host: RunFileHost, id: string): Promise<WorkflowFileRecord> {
  const { store } = host;
  const known = store.getLocalDesktopStore().getWorkflowFile(id);
  if (known) return known;
  const metadataFile = path.join(store.localWorkflowFilesRoot(), id, "metadata.json");
  const metadata: unknown = JSON.parse(await readFile(metadataFile, "utf8"));
  return registerFile(host, { ...(isRecord(metadata) && metadata), id });
}

/** Takes its turn, so that no clean-up of unused files runs meanwhile. */
function registerFile(
  { store }: RunFileHost,
  reference: Record<string, unknown> & { id: string },
): Promise<WorkflowFileRecord> {
  const storagePath = createStoragePath(reference.id);
  return store.withMigrationFileReferenceWrite((database) => {
    const metadata = database.upsertWorkflowFile({ metadata: reference, storagePath });
    return { metadata: { ...metadata, storage: "local" }, storagePath };
  });
}

/** Relative to the user-data directory, which may move. */
function createStoragePath(id: string): string {
  return path.join("workflow-files", id, "content");
}

function assertWithinLimit(name: string, size: number): void {
  if (size > MAX_FILE_BYTES) throw new Error(`File ${name} exceeds 50MB.`);
}
