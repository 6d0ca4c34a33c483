/** Takes in the files that the user hands to a run or a message: on this machine, or on the server of its project. */
import { isDeveloperAssistantProject } from "@orvanta/shared/developer-assistant";
import { translateDesktop } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { findSession, type WorkflowFileReference } from "../../model/conversations/index.ts";
import { normalizeFileParamReference } from "../../model/params/index.ts";
import { apiClient, formatApiResponseError, isApiSuccess } from "../../server/index.ts";
import { readOpenProject } from "../record/open-project.ts";
import { dismissError, noteDataOwner, showError, useDesktopStore } from "../record/index.ts";

interface UploadOptions {
  conversationId?: string;
}

/** Who gets the files: the open project, or the developer assistant, which has its conversations beside it. */
function readReceiver({ conversationId }: UploadOptions = {}) {
  const { localProjects, workflowConversations } = useDesktopStore.getState();
  const assistantId = localProjects.find(isDeveloperAssistantProject)?.id;
  const isToAssistant =
    assistantId &&
    conversationId &&
    findSession(workflowConversations, assistantId, conversationId);
  return isToAssistant ? { workflowId: assistantId, source: "local" } : readOpenProject();
}

/** Lets the user choose files; none when they choose none. Fails with the reason. */
export async function uploadWorkflowFiles(
  accept?: string[],
  options?: UploadOptions,
): Promise<WorkflowFileReference[]> {
  const { workflowId, source } = readReceiver(options);
  if (!workflowId) return [];
  if (source === "server") {
    return sendToServer(workflowId, await chooseFiles(accept), options);
  }
  return window.orvantaDesktop.uploadLocalWorkflowFiles(workflowId, { ...options, accept });
}

/** For the fields of a form: a failure is shown, and answers nothing. */
export function uploadParamFiles({ accept }: WorkflowParamDefinition, options?: UploadOptions) {
  return bringFiles(() => uploadWorkflowFiles(accept, options));
}

/** The same for the image of the clipboard. */
export function addParamClipboardImage(_param: WorkflowParamDefinition, options?: UploadOptions) {
  return bringFiles(() => addClipboardImageToWorkflowFiles(options));
}

/** Nobody but the user can send the files again. */
export function showUploadError(error: unknown): void {
  showError(error, -1, { isFinal: true });
}

async function bringFiles(
  bring: () => Promise<WorkflowFileReference[]>,
): Promise<WorkflowFileReference[] | undefined> {
  dismissError();
  try {
    return await bring();
  } catch (error) {
    showUploadError(error);
    return undefined;
  }
}

/** Takes in files that the page holds already: dropped or pasted ones. */
export async function uploadRawWorkflowFiles(
  files: File[],
  options?: UploadOptions,
): Promise<WorkflowFileReference[]> {
  const { workflowId, source } = readReceiver(options);
  if (!workflowId || files.length === 0) return [];
  if (source === "server") return sendToServer(workflowId, files, options);
  const buffers = await Promise.all(
    files.map(async (file) => ({
      name: file.name,
      mimeType: file.type || "application/octet-stream",
      bytes: new Uint8Array(await file.arrayBuffer()),
    })),
  );
  return window.orvantaDesktop.uploadLocalWorkflowFileBuffers(workflowId, buffers, options);
}

/** Takes in the image of the clipboard. Fails when there is none. */
export async function addClipboardImageToWorkflowFiles(
  options?: UploadOptions,
): Promise<WorkflowFileReference[]> {
  const { workflowId, source } = readReceiver(options);
  if (!workflowId) throw new Error(translateDesktop("selectWorkflowBeforeClipboardImage"));
  const added =
    source === "server"
      ? await sendToServer(workflowId, await readClipboardImage(), options)
      : await addLocalClipboardImage(workflowId, options);
  if (added.length === 0) throw new Error(translateDesktop("clipboardNoImage"));
  return added;
}

/** In the words of the host. */
const NO_CLIPBOARD_IMAGE = "Clipboard does not contain an image.";

/** On some systems the host needs a program to see it, which may not be there. The page needs none. */
async function addLocalClipboardImage(
  workflowId: string,
  options?: UploadOptions,
): Promise<WorkflowFileReference[]> {
  try {
    return await window.orvantaDesktop.addLocalWorkflowClipboardImage(workflowId, options);
  } catch (error) {
    if (!(error instanceof Error && error.message === NO_CLIPBOARD_IMAGE)) throw error;
    // It may not let the page read, either.
    const images = await readClipboardImage().catch(() => []);
    return uploadRawWorkflowFiles(images, options);
  }
}

/** One after the other. Those before a failure stay on the server, and nobody refers to them. */
async function sendToServer(
  workflowId: string,
  files: File[],
  options?: UploadOptions,
): Promise<WorkflowFileReference[]> {
  const references: WorkflowFileReference[] = [];
  const isSameOwner = noteDataOwner();
  for (const file of files) {
    const answer = await apiClient.uploadWorkflowFile(workflowId, file, options);
    // What they were chosen for is gone.
    if (!isSameOwner()) return [];
    if (!isApiSuccess(answer)) throw new Error(formatApiResponseError(answer));
    references.push(
      ...(answer.data ?? []).flatMap((file) => normalizeFileParamReference(file) ?? []),
    );
  }
  return references;
}

/** The page's own picker; the one of the host gives files to this machine alone. */
function chooseFiles(accept: string[] = []): Promise<File[]> {
  const picker = Object.assign(document.createElement("input"), {
    type: "file",
    multiple: true,
    accept: accept.join(","),
  });
  return new Promise((resolve) => {
    picker.onchange = () => resolve([...(picker.files ?? [])]);
    picker.oncancel = () => resolve([]);
    picker.click();
  });
}

async function readClipboardImage(): Promise<File[]> {
  if (!navigator.clipboard?.read) {
    throw new Error(translateDesktop("clipboardImageAccessUnavailable"));
  }
  for (const item of await navigator.clipboard.read()) {
    const type = item.types.find((name) => name.startsWith("image/"));
    if (!type) continue;
    const extension = type.slice("image/".length).replace("jpeg", "jpg") || "png";
    return [new File([await item.getType(type)], `clipboard-image.${extension}`, { type })];
  }
  return [];
}
