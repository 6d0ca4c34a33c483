import { retryWhileLocked } from "./database.ts";
import type { FileCleanupScope } from "./file-cleanup.ts";
import type { StoredFileReference } from "./types.ts";

interface FileCleanupStore {
  listPendingMigrationFileCleanup(scope: FileCleanupScope): StoredFileReference[];
  isPendingMigrationFileCleanup(fileId: string): boolean;
  dropPendingMigrationFileCleanup(fileId: string): void;
  completePendingMigrationFileCleanup(fileId: string): boolean;
}

/** Who has managed files that no stored record names. */
export interface FileHolders {
  /** Whether somebody works with the file: it waits until they have done. */
  isFileInUse(fileId: string): boolean;
  /** Those of the files that runs have kept. It takes a while, and fails where that can't be told. */
  findStoredFiles(fileIds: readonly string[]): Promise<ReadonlySet<string>>;
}

const NO_FILE_HOLDERS: FileHolders = {
  isFileInUse: () => false,
  findStoredFiles: async () => new Set(),
};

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
  holders?: FileHolders;
}): MigrationFileCleanupCoordinator {
  const { store, removeFile, holders = NO_FILE_HOLDERS } = options;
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
      // Those in use stay queued, and nobody searches for them each time.
      const due = files.map(({ id }) => id).filter((id) => !holders.isFileInUse(id));
      if (due.length === 0) continue;
      const stored = await holders.findStoredFiles(due).catch(() => undefined);
      // What could not be read may name any of them.
      if (!stored) continue;
      for (const id of due) {
        await withReferenceWrite(() =>
          stored.has(id) ? store.dropPendingMigrationFileCleanup(id) : removeIfPending(id),
        );
      }
    }
  }

  async function removeIfPending(fileId: string): Promise<void> {
    if (holders.isFileInUse(fileId) || !store.isPendingMigrationFileCleanup(fileId)) return;
    try {
      await removeFile(fileId);
      store.completePendingMigrationFileCleanup(fileId);
    } catch {
      // The file stays queued for a later pass.
    }
  }

  return { withReferenceWrite, cleanup };
}
