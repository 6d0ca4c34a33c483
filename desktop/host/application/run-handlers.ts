/*
 * Answers a page's requests to start, await, answer and cancel runs, to use the command-line tool,
 * and to store the files that runs are given. Most handlers put the host in front of the page's
 * own arguments and pass them on, so the state lives in the host and not here. What a run gives
 * back is reshaped before it leaves, by createLocalRunAnswer or withShortLogs. A new file is saved
 * under an owner, and later calls name it by its file id alone.
 */
import type { HostHandlers } from "../bridge/index.ts";
import { readLocalProjectSummary } from "../local-projects/index.ts";
import {
  deleteLocalWorkflowRunFile,
  openLocalWorkflowRunFile,
  readLocalWorkflowRunFile,
  saveLocalWorkflowClipboardImage,
  saveLocalWorkflowRunFileBuffers,
  saveLocalWorkflowRunFiles,
} from "../run-files/index.ts";
import {
  cancelLocalWorkflowUserInput,
  createLocalRunAnswer,
  startLocalRun,
  submitLocalWorkflowUserInput,
  withShortLogs,
} from "../runs/index.ts";
import {
  assertOrvantaCliPublishCapabilities,
  downloadWorkflowFilesWithCli,
  inspectLocalProjectStructure,
  resolveLocalProjectParams,
  runOrvantaCli,
  uploadWorkflowFilesWithCli,
} from "../tool/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** Runs, what a page asks about a project before it runs, and the commands of the tool. */
export function createRunHandlers(host: DesktopHost) {
  const { toolRequests, liveRuns } = host;
  return {
    runLocalProject: async (...run) => createLocalRunAnswer(await startLocalRun(host, ...run)),
    awaitLocalRun: async (requestId) => createLocalRunAnswer(await liveRuns.awaitEnd(requestId)),
    submitLocalWorkflowUserInput: async (...answer) =>
      createLocalRunAnswer(await submitLocalWorkflowUserInput(host, ...answer)),
    async cancelLocalWorkflowUserInput(...question) {
      const { runRecord } = await cancelLocalWorkflowUserInput(host, ...question);
      return { cancelled: true, runRecord: withShortLogs(runRecord) };
    },
    resolveLocalProjectParams: (...request) => resolveLocalProjectParams(host, ...request),
    // The page sends only the project's id and the files; the summary is read here, and if that
    // fails no inspection starts.
    inspectLocalProjectStructure: async (projectId, files) =>
      inspectLocalProjectStructure(host, await readLocalProjectSummary(projectId), files),
    async runOrvantaCli(args, cwd, { requestId } = {}) {
      // Has to pass before the tool is started: if it throws, the command doesn't run.
      await assertOrvantaCliPublishCapabilities(args, cwd);
      return runOrvantaCli(host, args, cwd, requestId);
    },
    cancelOrvantaCli: (requestId) => toolRequests.cancelOrvantaCli(requestId),
    uploadWorkflowFilesWithCli: (...upload) => uploadWorkflowFilesWithCli(host, ...upload),
    downloadWorkflowFilesWithCli: (...download) => downloadWorkflowFilesWithCli(host, ...download),
  } satisfies Partial<HostHandlers>;
}

/** The files that a page hands to runs. */
export function createRunFileHandlers(host: DesktopHost) {
  const { shell } = host.options;
  // The owner takes its workflow id from the project's summary, not from the id that the page
  // sent. It is read anew for each upload and before any dialog opens, so a project that can't be
  // read fails before the user has chosen something. Without a conversation, conversationId stays
  // undefined.
  const readOwner = async (projectId: string, conversationId?: string) => ({
    workflowId: (await readLocalProjectSummary(projectId)).id,
    conversationId,
  });
  return {
    async uploadLocalWorkflowFiles(projectId, { accept = [], conversationId } = {}) {
      const owner = await readOwner(projectId, conversationId);
      // One image type is enough to narrow the dialog to images. " Image/PNG" is trimmed and
      // lowercased to "image/png" and counts; an empty or absent list gives no filter.
      const isImage = accept.some((type) => type.trim().toLowerCase().startsWith("image/"));
      const chosen = await shell.pickFiles({
        title: "选择运行附件",
        filters: isImage ? [{ name: "Images", extensions: IMAGE_EXTENSIONS }] : [],
      });
      return saveLocalWorkflowRunFiles(host, owner, chosen);
    },
    async uploadLocalWorkflowFileBuffers(projectId, files, { conversationId } = {}) {
      const owner = await readOwner(projectId, conversationId);
      // Only the name of one field changes, from bytes to content; whatever else came with a file
      // is carried along.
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
  } satisfies Partial<HostHandlers>;
}

/**
 * Standing below its use is fine, because it is read only when a handler runs, after the module
 * has loaded.
 */
const IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "webp", "gif", "svg"];
