/** Puts one release of a built-in project in the place of what was installed, or leaves all as it was. */
import { existsSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import path from "node:path";
import { renamePath } from "@orvanta/shared/rename";
import {
  registerBuiltinProjectFolder,
  removeBuiltinProjectRegistration,
} from "../local-projects/index.ts";
import { unpackBuiltinProjectArchive, validateDownloadedBuiltinProject } from "./archive/index.ts";
import { registrationOptions, type BuiltinProjectCatalogEntry } from "./catalog.ts";
import {
  ActiveBuiltinProjectDownload,
  BuiltinProjectDownloadCancelledError,
  downloadBuiltinResourceToFile,
} from "./download/index.ts";
import { formatError } from "./failures.ts";
import { fetchBuiltinResource } from "./feed.ts";
import {
  BACKUP_MARK,
  isInstalledRelease,
  removeFolder,
  type BuiltinInstalledVersion,
  type InstalledProjects,
} from "./installed-projects.ts";
import { selectBuiltinProjectResource } from "./release-index.ts";
import type {
  BuiltinProjectId,
  BuiltinProjectRelease,
  BuiltinProjectResource,
  BuiltinProjectState,
} from "./types.ts";
import { isDesktopVersionCompatible } from "./versions.ts";

interface InstallationOptions {
  entry: BuiltinProjectCatalogEntry;
  release: BuiltinProjectRelease;
  installed: InstalledProjects;
  /** Of this machine, as its archives are named. */
  platform: string;
  arch: string;
  desktopVersion: string;
  /** By which a user finds the download while there is one. */
  downloads: Map<BuiltinProjectId, ActiveBuiltinProjectDownload>;
  signal: AbortSignal;
  publish(
    fields: Pick<BuiltinProjectState, "status"> & Partial<BuiltinProjectState>,
  ): BuiltinProjectState;
  /** What the disk says now, with the given fields. */
  publishCurrentState(known?: Partial<BuiltinProjectState>): Promise<BuiltinProjectState>;
  isInUse(): boolean;
}

/**
 * Serves one attempt: its paths and flags are set for a single run. Files are downloaded and
 * checked in a staging folder, and only then moved to the target. The two flags record how far
 * that has come, which decides what the rollback has to undo.
 */
export class Installation {
  readonly #options: InstallationOptions;
  readonly #stagingRoot: string;
  readonly #targetRoot: string;
  readonly #backupRoot: string;
  #isTargetChanged = false;
  #isRegistrationCommitted = false;

  constructor(options: InstallationOptions) {
    this.#options = options;
    const { entry, release, installed } = options;
    // The random part keeps the folder of this attempt apart from any other for the same project.
    const name = `${entry.id}-${crypto.randomUUID()}`;
    this.#stagingRoot = path.join(installed.builtinProjectStagingRoot(), name);
    this.#targetRoot = installed.builtinProjectVersionRoot(entry.id, release.version);
    // The backup lies beside the target, so setting the old files aside is a rename within one
    // folder and not a copy.
    this.#backupRoot = `${this.#targetRoot}${BACKUP_MARK}${Date.now()}`;
  }

  /** What fails is answered as a state. */
  async run(): Promise<BuiltinProjectState> {
    const { entry, release, installed, publish, publishCurrentState } = this.#options;
    let previous: BuiltinInstalledVersion | undefined;
    try {
      previous = await installed.readInstalledVersion(entry.id);
      // Where this release is already installed, nothing is downloaded and the state is just
      // published again.
      if (previous && isInstalledRelease(previous, release, this.#options)) {
        return await publishCurrentState();
      }
      await mkdir(this.#stagingRoot, { recursive: true });
      // Nothing may wait between this and the download: whoever reads it may pause that.
      publish({ status: "downloading", progress: 0 });
      return await this.#install(await this.#downloadAndExtract());
    } catch (error) {
      // A cancel comes from the controller, which lives only as long as the download. The target
      // is untouched by then, so there is nothing to roll back, and the state goes back to what
      // the disk says.
      if (error instanceof BuiltinProjectDownloadCancelledError) return await publishCurrentState();
      // The rollback adds its own failure to the text, as in "disk full (rollback failed: access
      // denied)"; otherwise it adds nothing.
      const detail = formatError(error) + (await this.#rollBack(previous));
      return publish({
        status: "failed",
        ...(previous && { installedVersion: previous.version }),
        error: detail,
        errorI18n: {
          namespace: "desktop",
          key: "builtinInstallFailedDetails",
          values: { detail },
        },
      });
    } finally {
      await removeFolder(this.#stagingRoot).catch(() => {}); // The next start deletes it.
    }
  }

  /** Answers the folder of the new files, which have been checked. */
  async #downloadAndExtract(): Promise<string> {
    const { entry, release, platform, arch, desktopVersion, signal, publish } = this.#options;
    signal.throwIfAborted();
    const { minDesktopVersion } = release;
    // Checked before any byte is fetched, as is the resource for this machine below.
    if (!isDesktopVersionCompatible(desktopVersion, minDesktopVersion)) {
      throw new Error(
        `Built-in project requires Desktop ${minDesktopVersion} or later (current ${desktopVersion}).`,
      );
    }
    const resource = selectBuiltinProjectResource(release, this.#options);
    if (!resource) {
      throw new Error(`No ${platform}-${arch} resource is available for ${entry.name}.`);
    }
    const archive = path.join(this.#stagingRoot, "project.tgz");
    await this.#download(resource, archive);
    publish({ status: "installing" });
    const project = path.join(this.#stagingRoot, "project");
    await unpackBuiltinProjectArchive(archive, project, signal);
    // Runs on the unpacked files while they are still in staging, so a failure here leaves the
    // installed version as it was.
    await validateDownloadedBuiltinProject(entry, release, project);
    return project;
  }

  async #download(resource: BuiltinProjectResource, archive: string): Promise<void> {
    const { entry, downloads, signal, publish } = this.#options;
    // Disposed of when this method is left, whether by success, failure or cancel.
    using download = new ActiveBuiltinProjectDownload(resource.size, publish);
    const { controller } = download;
    const cancel = () => controller.cancel();
    // An abort can't slip through between the check in the caller and this listener, because
    // nothing is awaited in between. The end of the application then cancels the download the same
    // way a user does.
    signal.addEventListener("abort", cancel);
    downloads.set(entry.id, download);
    try {
      publish(download.read());
      // A user may pause as soon as the state is published; the request isn't sent until the
      // download goes on.
      await controller.waitUntilRunnable();
      const response = await fetchBuiltinResource(resource.url, controller.signal);
      if (!response.ok) {
        await response.body?.cancel();
        throw new Error(`Unable to download built-in resource (${response.status}).`);
      }
      const noteReceived = (bytes: number) => download.noteReceived(bytes);
      await downloadBuiltinResourceToFile(response, archive, resource, noteReceived, controller);
      controller.throwIfCancelled();
    } catch (error) {
      // A cancel also makes the request or the read fail with an error of its own. This throws the
      // cancel in its place, so that run doesn't report it as a failed install.
      controller.throwIfCancelled();
      throw error;
    } finally {
      signal.removeEventListener("abort", cancel);
      downloads.delete(entry.id);
    }
  }

  async #install(project: string): Promise<BuiltinProjectState> {
    const { entry, release, installed, publish, publishCurrentState } = this.#options;
    await mkdir(path.dirname(this.#targetRoot), { recursive: true });
    if (existsSync(this.#targetRoot)) {
      // This happens when the same version is there with other content, or its folder was left
      // behind. It is set aside and not deleted, since the rollback may need it.
      await renamePath(this.#targetRoot, this.#backupRoot);
      // Set before the second rename: if that one fails, the target is empty and the backup has to
      // come back. If the first one fails, the flag stays false and nothing is touched.
      this.#isTargetChanged = true;
    }
    publish({ status: "installing" });
    await renamePath(project, this.#targetRoot);
    this.#isTargetChanged = true;

    const options = registrationOptions(entry);
    const { project: registered } = await registerBuiltinProjectFolder(this.#targetRoot, options);
    this.#isRegistrationCommitted = true;
    // The record is written last, after the files are in place and registered, so it doesn't name
    // a version whose folder has yet to be moved.
    await installed.writeInstalledVersion(entry.id, {
      version: release.version,
      contentHash: selectBuiltinProjectResource(release, this.#options)?.sha256,
      dependencies: release.dependencies,
    });

    const state = await publishCurrentState({ name: registered.name });
    // Comes after the record and the published state. A deletion that fails is ignored, so it
    // can't turn a finished install into a rollback.
    await this.#removeOldVersions();
    return state;
  }

  /** A process that runs in an old folder still loads files from it; the next install deletes it then. */
  async #removeOldVersions(): Promise<void> {
    const { entry, release, installed, isInUse } = this.#options;
    // Skipped as a whole while the project is in use, even if only one of the old folders is.
    if (isInUse()) return;
    await installed.removeUnusedVersions(entry.id, release.version).catch(() => {}); // Nor does that.
  }

  /** Answers what there is to say when it fails. */
  async #rollBack(previous: BuiltinInstalledVersion | undefined): Promise<string> {
    if (!this.#isTargetChanged) return "";
    const { entry, installed } = this.#options;
    try {
      // Going from 1.0.0 to 1.1.0, this deletes the 1.1.0 folder; with no backup to restore, the
      // record and the registration are set to 1.0.0 again. Where 1.1.0 replaced another 1.1.0,
      // the backup is renamed to the target first.
      await removeFolder(this.#targetRoot);
      if (existsSync(this.#backupRoot)) await renamePath(this.#backupRoot, this.#targetRoot);
      if (previous) {
        await installed.writeInstalledVersion(entry.id, previous);
        // A registration that was never changed still points to the old version and is left alone.
        if (this.#isRegistrationCommitted) {
          const folder = installed.builtinProjectVersionRoot(entry.id, previous.version);
          await registerBuiltinProjectFolder(folder, registrationOptions(entry));
        }
      } else {
        // Nothing was installed before, so the record goes, and so does the registration if this
        // run made it.
        await installed.removeRecord(entry.id);
        if (this.#isRegistrationCommitted) await removeBuiltinProjectRegistration(entry.workflowId);
      }
      return "";
    } catch (error) {
      return ` (rollback failed: ${formatError(error)})`;
    }
  }
}
