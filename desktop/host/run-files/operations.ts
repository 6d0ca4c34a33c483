import type { StoredFileReference } from "../store/index.ts";
import type { LocalWorkflowFile } from "./run-files.ts";

/** The files that a page hands to runs. */
export interface RunFileOperations {
  /** Lets the user choose files for a run; none when they close the picker. */
  uploadLocalWorkflowFiles(
    projectId: string,
    options?: { accept?: string[]; conversationId?: string },
  ): Promise<StoredFileReference[]>;
  /** Keeps files that were dropped or pasted into the page. */
  uploadLocalWorkflowFileBuffers(
    projectId: string,
    files: { name: string; mimeType: string; bytes: Uint8Array }[],
    options?: { conversationId?: string },
  ): Promise<StoredFileReference[]>;
  addLocalWorkflowClipboardImage(
    projectId: string,
    options?: { conversationId?: string },
  ): Promise<StoredFileReference[]>;
  /** Its content comes along as text; a large one holds up what else the page is told. */
  getLocalWorkflowFile(fileId: string): Promise<LocalWorkflowFile>;
  /** The same file without that cost, for whatever the page shows or saves. */
  openLocalWorkflowFile(fileId: string): Promise<File>;
  deleteLocalWorkflowFile(fileId: string): Promise<{ id: string }>;
}
