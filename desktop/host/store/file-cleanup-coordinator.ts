import { retryWhileLocked } from "./database.ts";
import type { FileCleanupScope } from "./file-cleanup.ts";
import type { StoredFileReference } from "./types.ts";

interface FileCleanupStore {
  listPendingMigrationFileCleanup(scope: FileCleanupScope): StoredFileReference[];
  isPendingMigrationFileCleanup(fileId: string): boolean;
  completePendingMigrationFileCleanup(fileId: string): boolean;
}

export interface MigrationFileCleanupCoordinator {
  /**
   * Runs the operation after everything that was asked for before, and answers its outcome. It must bear to
   * be run again: while another program keeps the database locked, all of them wait.
   */
  withReferenceWrite<T>(operation: () => T | Promise<T>): Promise<T>;
  /** Deletes the files that are due; ends with the pass that is in progress, if there is one. */
  cleanup(scope?: FileCleanupScope): Promise<void>;
}

/**
 * Guards managed files against being deleted while a record that refers to them is stored: both go through
 * one queue, one at a time. Each file of a clean-up is an entry of its own, so that a write gets its turn between two
 * files, and a file that it refers to is spared.
 */
export function createMigrationFileCleanupCoordinator(options: {
  store: FileCleanupStore;
  /** Deletes the folder of a file; a file for which it fails is tried again by a later pass. */
  removeFile: (fileId: string) => void | Promise<void>;
}): MigrationFileCleanupCoordinator {
  const { store, removeFile } = options;
  let lastOperation: Promise<unknown> = Promise.resolve();
  let pass: Promise<void> | undefined;
  let requestedScope: FileCleanupScope | undefined;

  function withReferenceWrite<T>(operation: () => T | Promise<T>): Promise<T> {
    const result = lastOperation.then(() => retryWhileLocked(operation));
    // A failure belongs to the caller alone; the queue goes on.
    lastOperation = result.catch(() => {});
    return result;
  }

  function cleanup(scope: FileCleanupScope = "all"): Promise<void> {
    requestedScope = requestedScope === "all" ? "all" : scope;
    pass ??= runPass().finally(() => {
      pass = undefined;
      // Asked for after the pass had looked for the last time: its caller was answered already.
      if (requestedScope) cleanup(requestedScope).catch(() => {});
    });
    return pass;
  }

  async function runPass(): Promise<void> {
    while (requestedScope) {
      const scope = requestedScope;
      requestedScope = undefined;
      const files = await withReferenceWrite(() => store.listPendingMigrationFileCleanup(scope));
      for (const { id } of files) await withReferenceWrite(() => removeIfPending(id));
    }
  }

  async function removeIfPending(fileId: string): Promise<void> {
    if (!store.isPendingMigrationFileCleanup(fileId)) return;
    try {
      await removeFile(fileId);
      store.completePendingMigrationFileCleanup(fileId);
    } catch {
      // The file stays queued for a later pass.
    }
  }

  return { withReferenceWrite, cleanup };
}
