import {
  createServerWorkflowFileStore,
  createWorkflowFileCreationUnavailableError,
  createWorkflowFileStore,
} from "./created-files.ts";
import { createLocalWorkflowFileStore } from "./local-store.ts";
import type { WorkflowFileStore } from "./types.ts";

export interface ExecutorFileStoreOptions {
  /** Names the server that keeps created files when no directory is given for them. */
  env: Record<string, string | undefined>;
  workflowName: string;
  conversationId?: string;
  /** The caller's own store; one that can also create files is used as it is. */
  fileStore?: WorkflowFileStore;
  fileStoreDir?: string;
  fileCreateStoreDir?: string;
}

/** The store of one run. Where new files go never changes how references are resolved. */
export function createExecutorFileStore(
  options: ExecutorFileStoreOptions,
): Required<WorkflowFileStore> {
  const { env, workflowName, conversationId, fileStore, fileStoreDir } = options;
  if (fileStore?.createFile) return fileStore as Required<WorkflowFileStore>;

  const resolveStore =
    fileStore ??
    createLocalWorkflowFileStore({
      rootDir: fileStoreDir?.trim() ? fileStoreDir : undefined,
      allowAbsolutePaths: true,
    });
  const rootDir = options.fileCreateStoreDir?.trim();
  if (rootDir) {
    const { createFile } = createServerWorkflowFileStore({ rootDir, workflowName, conversationId });
    return createWorkflowFileStore({ resolveStore, createFile });
  }
  return createWorkflowFileStore({
    resolveStore,
    async createFile(input) {
      const { createRemoteWorkflowFileStoreFromEnv } = await import("./remote-store.ts");
      const remoteStore = createRemoteWorkflowFileStoreFromEnv({
        env,
        workflowName,
        conversationId,
      });
      if (!remoteStore) throw createWorkflowFileCreationUnavailableError();
      return remoteStore.createFile(input);
    },
  });
}
