import { statSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";
import { ConversationReading } from "./conversation-reading.ts";
import {
  createMigrationFileCleanupCoordinator,
  type FileHolders,
  type MigrationFileCleanupCoordinator,
} from "./file-cleanup-coordinator.ts";
import type { GetCurrentId } from "./current-ids.ts";
import type { FileSafeDesktopStore } from "./file-safe-store.ts";
import { LocalDesktopStore } from "./local-desktop-store.ts";
import type { StoredMessage } from "./types.ts";
import { WORKFLOW_FILE_ID_PATTERN } from "./workflow-files.ts";

/** An id becomes part of a path. */
export function assertLocalWorkflowFileId(id: string): string {
  if (WORKFLOW_FILE_ID_PATTERN.test(id)) return id;
  throw new Error(`Invalid workflow file id "${id}".`);
}

function readFileIdentity(file: string): bigint | undefined {
  return statSync(file, { bigint: true, throwIfNoEntry: false })?.ino;
}

/**
 * The host's one open database. It opens when it is first needed and again after it was closed.
 *
 * What is called after a migration here migrates nothing. It guards the managed files of runs, messages and
 * boards: a file is deleted when no stored record refers to it any more, and never while somebody stores
 * one that does. So both take their turns in one queue.
 */
export class HostStore {
  readonly #userDataDirectory: string;
  readonly #getCurrentId: GetCurrentId | undefined;
  readonly #fileHolders: FileHolders | undefined;
  #store: LocalDesktopStore | undefined;
  #coordinator: MigrationFileCleanupCoordinator | undefined;
  #reading: ConversationReading | undefined;
  #fileIdentity: bigint | undefined;

  /** `getCurrentId` answers the id that a workflow has now. */
  constructor(userDataDirectory: string, getCurrentId?: GetCurrentId, fileHolders?: FileHolders) {
    this.#userDataDirectory = userDataDirectory;
    this.#getCurrentId = getCurrentId;
    this.#fileHolders = fileHolders;
  }

  localDesktopStorePath(): string {
    return path.join(this.#userDataDirectory, "orvanta.sqlite");
  }

  /** Holds the managed files of runs, one folder each. */
  localWorkflowFilesRoot(): string {
    return path.join(this.#userDataDirectory, "workflow-files");
  }

  /** What it lacks is had inside `withLocalRunFileReferenceWrite` and `withMigrationFileReferenceWrite`. */
  getLocalDesktopStore(): FileSafeDesktopStore {
    return this.#open();
  }

  #open(): LocalDesktopStore {
    if (this.#store) return this.#store;
    const file = this.localDesktopStorePath();
    try {
      this.#store = new LocalDesktopStore(file, this.#getCurrentId);
      this.#fileIdentity = readFileIdentity(file);
      return this.#store;
    } catch (error) {
      throw new Error(`"${file}" can't be opened: ${(error as Error).message}`, {
        cause: error,
      });
    }
  }

  /** For the page that begins: the one before it reads no more. */
  openConversations(): ConversationReading {
    this.leavePage();
    return (this.#reading = new ConversationReading(this.localDesktopStorePath()));
  }

  readMessages(): StoredMessage[] | undefined {
    if (!this.#reading) throw new Error("No page reads the conversations.");
    return this.#reading.readMessages();
  }

  leavePage(): void {
    this.#reading?.close();
  }

  getMigrationFileCleanupCoordinator(): MigrationFileCleanupCoordinator {
    return (this.#coordinator ??= createMigrationFileCleanupCoordinator({
      store: this.#open(),
      removeFile: (fileId) => this.removeMigratedRunWorkflowFile(fileId),
      holders: this.#fileHolders,
    }));
  }

  /** Every write that adds, moves or drops references to managed files goes through here. */
  withMigrationFileReferenceWrite<T>(
    write: (database: LocalDesktopStore) => T | Promise<T>,
  ): Promise<T> {
    return this.getMigrationFileCleanupCoordinator().withReferenceWrite(() => {
      this.#assertInPlace();
      return write(this.#open());
    });
  }

  /** Some systems go on writing to a file that somebody has removed, and all of it would be lost. */
  #assertInPlace(): void {
    if (readFileIdentity(this.localDesktopStorePath()) === this.#fileIdentity) return;
    const folder = this.#userDataDirectory;
    throw createOrvantaLocalizedError(
      `The folder "${folder}" with the data of Orvanta has been removed or replaced. What you do now is not kept. Put it back in place of what is there now, then start Orvanta again.`,
      { orvantaI18n: { namespace: "desktop", key: "dataFolderGone", values: { folder } } },
    );
  }

  /** The same, followed by a clean-up of the files that nothing refers to any more. */
  async withLocalRunFileReferenceWrite<T>(
    write: (database: LocalDesktopStore) => T | Promise<T>,
  ): Promise<T> {
    const result = await this.withMigrationFileReferenceWrite(write);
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

  /** Belongs to the start: later on, a page may hold files that no record names yet. */
  async removeAbandonedFiles(): Promise<void> {
    await this.#open().queueAbandonedFiles();
    this.schedulePendingRunFileCleanup();
  }

  /** Belongs to the clean-up alone, which knows that no record refers to the file, and tries it again later. */
  async removeMigratedRunWorkflowFile(fileId: string): Promise<void> {
    const folder = path.join(this.localWorkflowFilesRoot(), assertLocalWorkflowFileId(fileId));
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  }

  /** Runs that still go on end here: whatever ran them is gone with this process. */
  closeLocalDesktopStore(): void {
    this.leavePage();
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
