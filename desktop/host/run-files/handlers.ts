/*
 * Answers the page's calls about run files by passing them on to the functions that store, read
 * and delete them. The calls that add files first turn the project id into an owner, then get the
 * content from the file dialog, the page's own bytes or the clipboard. The remaining calls need a
 * file id alone.
 */
import type { DesktopShell } from "../../shell/index.ts";
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import { readLocalProjectSummary } from "../local-projects/index.ts";
import { saveLocalWorkflowClipboardImage } from "./clipboard-image.ts";
import type { RunFileOperations } from "./operations.ts";
import {
  deleteLocalWorkflowRunFile,
  openLocalWorkflowRunFile,
  readLocalWorkflowRunFile,
  saveLocalWorkflowRunFileBuffers,
  saveLocalWorkflowRunFiles,
  type RunFileHost,
} from "./run-files.ts";

/**
 * Narrows the dialog only; the stored type is guessed from each chosen path.
 */
const IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "webp", "gif", "svg"];

/** The files that a page hands to runs. */
export function createRunFileHandlers(
  host: RunFileHost & {
    readonly options: { shell: Pick<DesktopShell, "pickFiles" | "clipboard"> };
  },
): RoomHandlers<RunFileOperations> {
  const { shell } = host.options;
  const readOwner = async (projectId: string, conversationId?: string) => ({
    workflowId: (await readLocalProjectSummary(projectId)).id,
    conversationId,
  });
  return {
    async uploadLocalWorkflowFiles(projectId, { accept = [], conversationId } = {}) {
      // Read first, so a project that can't be read fails before the dialog opens.
      const owner = await readOwner(projectId, conversationId);
      const isImage = (type: string) => type.trim().toLowerCase().startsWith("image/");
      const chosen = await shell.pickFiles({
        title: "选择运行附件",
        filters:
          accept.length > 0 && accept.every(isImage)
            ? [{ name: "Images", extensions: IMAGE_EXTENSIONS }]
            : [],
      });
      return saveLocalWorkflowRunFiles(host, owner, chosen);
    },
    async uploadLocalWorkflowFileBuffers(projectId, files, { conversationId } = {}) {
      const owner = await readOwner(projectId, conversationId);
      const contents = files.map(({ bytes, ...file }) => ({ ...file, content: bytes }));
      return saveLocalWorkflowRunFileBuffers(host, owner, contents);
    },
    async addLocalWorkflowClipboardImage(projectId, { conversationId } = {}) {
      const owner = await readOwner(projectId, conversationId);
      return saveLocalWorkflowClipboardImage(host, owner, shell.clipboard);
    },
    getLocalWorkflowFile: (fileId) => readLocalWorkflowRunFile(host, fileId),
    openLocalWorkflowFile: (fileId) => openLocalWorkflowRunFile(host, fileId),
    deleteLocalWorkflowFile: (fileId) => deleteLocalWorkflowRunFile(host, fileId),
  };
}
