/** Built-in projects as users have them: downloaded from the feed, and kept with the user's data. */
import { existsSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";
import { removeBuiltinProjectRegistration } from "../local-projects/index.ts";
import { BUILTIN_PROJECTS, type BuiltinProjectCatalogEntry } from "./catalog.ts";
import type { ActiveBuiltinProjectDownload } from "./download/index.ts";
import { describeFailure } from "./failures.ts";
import type { BuiltinProjectFeed } from "./feed.ts";
import { Installation } from "./installation.ts";
import {
  InstalledProjects,
  isInstalledRelease,
  removeFolder,
  type BuiltinInstalledVersion,
} from "./installed-projects.ts";
import {
  createSourceState,
  type BuiltinProjectSource,
  type PreparedInstall,
} from "./project-source.ts";
import type { PublishedStates } from "./published-states.ts";
import { OfferedReleases } from "./releases.ts";
import type {
  BuiltinProjectId,
  BuiltinProjectRelease,
  BuiltinProjectState,
  BuiltinProjectStatus,
} from "./types.ts";

/** Reading a project's parameters is over by then, and so is a run that has just answered. */
const USE_PATIENCE_MS = 2000;

interface FeedProjectsOptions extends BuiltinProjectFeed {
  userDataDirectory: string;
  /** Of this machine, as its archives are named. */
  platform: string;
  arch: string;
  states: PublishedStates;
  /** Ends what is under way. */
  signal: AbortSignal;
  isInstalling(id: BuiltinProjectId): boolean;
  /** Whether a process works with the files of a project. */
  isInUse(id: BuiltinProjectId): boolean;
}

/**
 * Joins three sources: the installed versions on disk, the releases read from the feed, and the
 * downloads under way. States are computed from the first two; each install is handed to an
 * Installation of its own, which shares the map of downloads.
 */
export class FeedProjects implements BuiltinProjectSource {
  readonly #options: FeedProjectsOptions;
  readonly #installed: InstalledProjects;
  readonly #releases: OfferedReleases;
  /**
   * An Installation adds its download here and takes it out when the transfer ends, so an entry
   * exists only while bytes are being fetched.
   */
  readonly #downloads = new Map<BuiltinProjectId, ActiveBuiltinProjectDownload>();
  /**
   * Never rejects, as a failed deletion is only logged. An install awaits it, because the whole
   * staging root is deleted and a new folder in it would go too.
   */
  #stagingCleared: Promise<void> | undefined;

  constructor(options: FeedProjectsOptions) {
    this.#options = options;
    this.#installed = new InstalledProjects(options.userDataDirectory);
    this.#releases = new OfferedReleases(options, options.signal);
  }

  /** A killed install may have left tens of thousands of files, for which no start waits. */
  async initialize(): Promise<void> {
    this.#stagingCleared = removeFolder(this.#installed.builtinProjectStagingRoot()).catch(
      (error: unknown) => console.warn("[builtin-projects] old downloads can't be deleted:", error),
    );
  }

  createProjectState(
    entry: BuiltinProjectCatalogEntry,
    fields: Pick<BuiltinProjectState, "status"> & Partial<BuiltinProjectState>,
  ): BuiltinProjectState {
    return createSourceState(entry, "installation", this.#releases.get(entry.id), fields);
  }

  /**
   * Decides in a fixed order: an unreadable record comes first, then a failed check, then one
   * without a result, and only then is the installed version compared with the offered one. An
   * unreadable record therefore shows as failed even when the feed has answered.
   */
  async compute(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState> {
    let installed: BuiltinInstalledVersion | undefined;
    try {
      installed = await this.#installed.readInstalledVersion(entry.id);
    } catch (error) {
      const failure = describeFailure(error, "builtinInstalledStateReadFailedDetails");
      return this.createProjectState(entry, failure);
    }
    const release = this.#releases.get(entry.id);
    // The status is set after the failure is spread, as describeFailure brings "failed" along. A
    // project that is installed while its check failed thus becomes "available_offline" and still
    // keeps the error text. The installed version is added wherever there is one.
    const createState = (status: BuiltinProjectStatus, failure?: Partial<BuiltinProjectState>) =>
      createSourceState(entry, "installation", release ?? installed, {
        ...failure,
        status,
        ...(installed && { installedVersion: installed.version }),
      });
    const check = this.#releases.readCheck(entry.id);
    if (check.status === "failed") {
      const failure = describeFailure(check.error, "builtinUpdateCheckFailedDetails");
      return createState(installed ? "available_offline" : "failed", failure);
    }
    // A check that is ready but has left no release is treated like one still going on.
    if (check.status !== "ready" || !release) return createState("checking");
    if (!installed) return createState("not_installed");
    // No versions are ordered here: whatever doesn't count as the installed release is shown as an
    // update.
    const isCurrent = isInstalledRelease(installed, release, this.#options);
    return createState(isCurrent ? "available" : "update_available");
  }

  /**
   * Works in two passes. The first marks the check of each project as begun and publishes its
   * state, one after the other; the second asks the feed for all of them at once. No request goes
   * out before the first pass is over.
   */
  async refresh(): Promise<void> {
    const { states } = this.#options;
    for (const entry of BUILTIN_PROJECTS) {
      this.#clearTransientStateWhenIdle(entry.id);
      this.#releases.beginCheck(entry.id);
      await states.publishCurrentState(entry);
    }
    await Promise.all(
      BUILTIN_PROJECTS.map(async (entry) => {
        // A rejection is turned into false, so that one project whose index can't be read doesn't
        // end the wait for the others.
        const isRead = await this.#releases.fetch(entry).then(
          () => true,
          () => false, // The state says it.
        );
        // Asked again after the request, since an install may have begun or ended while it was
        // under way.
        this.#clearTransientStateWhenIdle(entry.id);
        if (!isRead) await states.publishCurrentState(entry);
      }),
    );
  }

  /** What was read once is installed, however old it is. */
  async prepareInstall(entry: BuiltinProjectCatalogEntry): Promise<PreparedInstall> {
    const { states } = this.#options;
    // A release that is already known is used without a request. Otherwise the check is made here,
    // and its failure rejects this call before anything is installed.
    let release = this.#releases.get(entry.id);
    if (!release) {
      this.#releases.beginCheck(entry.id);
      await states.publishCurrentState(entry);
      release = await this.#releases.fetch(entry).finally(() => states.forget(entry.id));
    }
    const { dependencies } = release;
    // The release is bound here, so the files installed later belong to the same release whose
    // dependencies were answered, even if a refresh reads another one meanwhile.
    return { dependencies, install: () => this.#install(entry, release) };
  }

  async readUsableVersion({ id }: BuiltinProjectCatalogEntry): Promise<string | undefined> {
    return (await this.#installed.readInstalledVersion(id))?.version;
  }

  findDownload(id: BuiltinProjectId): ActiveBuiltinProjectDownload | undefined {
    return this.#downloads.get(id);
  }

  /**
   * The order matters: blockers are checked first, then the registration goes, then the record,
   * and the folder last. If deleting files fails midway, the project no longer counts as
   * installed, and the caller still gets the error after the current state is published.
   */
  async remove(entry: BuiltinProjectCatalogEntry): Promise<boolean> {
    await this.#assertRemovable(entry);
    const { id, workflowId } = entry;
    const { states } = this.#options;
    const folder = this.#installed.builtinProjectRoot(id);
    // Looked up before anything is deleted, because the answer tells whether there was something
    // to remove.
    const hasFolder = existsSync(folder);
    const wasRegistered = await removeBuiltinProjectRegistration(workflowId);
    try {
      await this.#installed.removeRecord(id);
      // While the feed is asked, or can't be, the state below tells of that alone. The page leaves it by this one.
      states.publishState(this.createProjectState(entry, { status: "not_installed" }));
      await removeFolder(folder);
    } finally {
      // It is gone also where some of its files can't be deleted.
      states.forget(id);
      await states.publishCurrentState(entry);
    }
    return hasFolder || wasRegistered;
  }

  /**
   * Undefined where no version is recorded. The path is derived from the record alone; whether the
   * folder exists isn't checked here.
   */
  async findRoot({ id }: BuiltinProjectCatalogEntry): Promise<string | undefined> {
    const installed = await this.#installed.readInstalledVersion(id);
    return installed && this.#installed.builtinProjectVersionRoot(id, installed.version);
  }

  async #assertRemovable({ id, name }: BuiltinProjectCatalogEntry): Promise<void> {
    const dependent = await this.#findInstalledDependent(id);
    if (dependent) {
      throw createBlockedRemovalError(
        `Unable to remove ${name}: ${dependent.name} depends on it. Remove ${dependent.name} first.`,
        "builtinRemoveDependencyBlockedDetails",
        { name, dependent: dependent.name },
      );
    }
    // The use is polled every 50 ms for about two seconds, so a process that is just ending
    // doesn't block the removal. A project that isn't in use passes without any wait.
    const patience = AbortSignal.timeout(USE_PATIENCE_MS);
    while (this.#options.isInUse(id)) {
      if (patience.aborted) {
        throw createBlockedRemovalError(
          `Unable to remove ${name} while it runs. Stop its run first.`,
          "builtinRemoveRunningBlockedDetails",
          { name },
        );
      }
      await pause(50);
    }
  }

  async #install(
    entry: BuiltinProjectCatalogEntry,
    release: BuiltinProjectRelease,
  ): Promise<BuiltinProjectState> {
    const { states, isInUse } = this.#options;
    // An install asked for right after the start waits here until the old staging folder is gone.
    await this.#stagingCleared;
    const installation = new Installation({
      ...this.#options,
      entry,
      release,
      installed: this.#installed,
      downloads: this.#downloads,
      publish: (fields) => states.publishState(this.createProjectState(entry, fields)),
      // The published state is forgotten first, so that the state sent next is worked out anew and
      // not taken from a step of this install.
      publishCurrentState: (known) => {
        states.forget(entry.id);
        return states.publishCurrentState(entry, known);
      },
      isInUse: () => isInUse(entry.id),
    });
    return installation.run();
  }

  async #findInstalledDependent(
    id: BuiltinProjectId,
  ): Promise<BuiltinProjectCatalogEntry | undefined> {
    // Finds the first installed project that needs the given one. Projects that aren't installed
    // don't count, and a record that can't be read is logged and passed over, so it can't block
    // the removal of others.
    for (const entry of BUILTIN_PROJECTS) {
      const installed = await this.#installed.readInstalledVersion(entry.id).catch((error) => {
        const message = `[builtin-projects] ignored invalid installed state for ${entry.id}:`;
        console.warn(message, error);
      });
      if (!installed) continue;
      const offered = this.#releases.get(entry.id)?.dependencies ?? [];
      // Both lists count: if the installed version needs nothing but the offered release names the
      // project, its removal is still blocked.
      const needed = [...(installed.dependencies ?? []), ...offered];
      if (needed.some((dependency) => dependency.id === id)) return entry;
    }
    return undefined;
  }

  #clearTransientStateWhenIdle(id: BuiltinProjectId): void {
    // During an install the published state carries its progress, which a refresh must not wipe
    // out.
    if (!this.#options.isInstalling(id)) this.#options.states.forget(id);
  }
}

function createBlockedRemovalError(
  message: string,
  key: "builtinRemoveDependencyBlockedDetails" | "builtinRemoveRunningBlockedDetails",
  values: Record<string, string>,
): Error {
  return createOrvantaLocalizedError(message, {
    orvantaI18n: { namespace: "desktop", key, values },
  });
}
