import { rm } from "node:fs/promises";
import path from "node:path";
import { assertLocalWorkflowFileId } from "../run-files/index.ts";
import {
  createMigrationFileCleanupCoordinator,
  LocalDesktopStore,
  type MigrationFileCleanupCoordinator,
} from "../store/index.ts";

/**
 * The host's one open database, with the queue that keeps writes of file references and the deletion
 * of files apart. It opens when it is first needed and again after it was closed.
 */
export class HostStore {
  readonly #userDataDirectory: string;
  #store: LocalDesktopStore | undefined;
  #coordinator: MigrationFileCleanupCoordinator | undefined;

  constructor(userDataDirectory: string) {
    this.#userDataDirectory = userDataDirectory;
  }

  localDesktopStorePath(): string {
    return path.join(this.#userDataDirectory, "orvanta.sqlite");
  }

  /** Holds the managed files of runs, one folder each. */
  localWorkflowFilesRoot(): string {
    return path.join(this.#userDataDirectory, "workflow-files");
  }

  getLocalDesktopStore(): LocalDesktopStore {
    const file = this.localDesktopStorePath();
    try {
      return (this.#store ??= new LocalDesktopStore(file));
    } catch (error) {
      throw new Error(`"${file}" can't be opened: ${(error as Error).message}`, {
        cause: error,
      });
    }
  }

  getMigrationFileCleanupCoordinator(): MigrationFileCleanupCoordinator {
    return (this.#coordinator ??= createMigrationFileCleanupCoordinator({
      store: this.getLocalDesktopStore(),
      removeFile: (fileId) => this.removeMigratedRunWorkflowFile(fileId),
    }));
  }

  /** Every write that adds, moves or drops references to managed files goes through here. */
  withMigrationFileReferenceWrite<T>(callback: () => T | Promise<T>): Promise<T> {
    return this.getMigrationFileCleanupCoordinator().withReferenceWrite(callback);
  }

  /** The same for what runs write, followed by a clean-up of what nothing refers to any more. */
  async withLocalRunFileReferenceWrite<T>(callback: () => T | Promise<T>): Promise<T> {
    const result = await this.withMigrationFileReferenceWrite(callback);
    this.schedulePendingRunFileCleanup();
    return result;
  }

  schedulePendingRunFileCleanup(): void {
    this.getMigrationFileCleanupCoordinator()
      .cleanup("retention")
      .catch(() => {
        // A file that could not be removed stays queued for the next clean-up.
      });
  }

  async removeMigratedRunWorkflowFile(fileId: string): Promise<void> {
    const folder = path.join(this.localWorkflowFilesRoot(), assertLocalWorkflowFileId(fileId));
    await rm(folder, { recursive: true, force: true });
  }

  /** Runs that are still open end here: whatever ran them is gone with this process. */
  closeLocalDesktopStore(): void {
    const store = this.#store;
    this.#store = undefined;
    this.#coordinator = undefined;
    try {
      store?.recoverInterruptedLocalRuns(new Date().toISOString(), { includeScheduledRuns: true });
    } finally {
      store?.close();
    }
  }
}
