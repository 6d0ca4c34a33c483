import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import { readCurrentTime } from "@orvanta/shared/records";
import type { DesktopReleaseChannel } from "../configuration/index.ts";
import type { UpdateFacility } from "./facility.ts";
import { formatUpdateError } from "./failures.ts";
import { resolveMacAppInstallReadiness } from "./install-readiness.ts";
import { failure, hint } from "./messages.ts";
import { fetchDesktopLocalizedReleaseNotes } from "./release-notes.ts";
import {
  createInitialState,
  deriveFlags,
  judgeRelease,
  NO_ERROR,
  normalizeProgress,
  type RunningApplication,
  type UpdateChange,
} from "./state.ts";
import type { DesktopUpdateState, InstallReadiness } from "./types.ts";

export interface UpdateControllerOptions extends RunningApplication {
  channel: DesktopReleaseChannel;
  executablePath?: string;
  homeDirectory?: string;
  /** Called once, and only where updates are supported. */
  createFacility(): UpdateFacility;
  /** Fetches the notes of a release. */
  send: HttpRequestOperation;
  /** Told of every change. */
  onChange(state: DesktopUpdateState): void;
}

const NO_PROGRESS = { percent: 0, transferred: 0, total: 0, bytesPerSecond: 0 };

/**
 * Lets the application replace itself with a newer build. Nothing is downloaded or installed unless the user
 * asks for it; a check is the only thing that happens by itself, once after each start.
 *
 * Every operation answers the state that it has led to. What fails is told there, and never thrown.
 */
export class UpdateController {
  readonly #options: UpdateControllerOptions;
  #state: DesktopUpdateState;
  #facility: UpdateFacility | undefined;
  /** After a change of the channel its release is offered even where it is older than the running version. */
  #acceptsOlder = false;

  constructor(options: UpdateControllerOptions) {
    this.#options = options;
    const state = createInitialState(options, options.channel);
    this.#state = { ...state, installReadiness: this.#readReadiness() };
  }

  /** A copy that belongs to the caller. */
  getState(): DesktopUpdateState {
    return structuredClone(this.#state);
  }

  /**
   * The check after the start is left out when a window has checked before: its user may be about to download
   * what was found.
   */
  async checkForUpdates(source: "startup" | "manual" = "manual"): Promise<DesktopUpdateState> {
    const { supported, status, canCheck, channel, feedUrl } = this.#state;
    const isStartup = source === "startup";
    if (!supported) return this.#change({});
    if (!canCheck || (isStartup && status !== "idle")) return this.getState();
    this.#change({
      status: "checking",
      downloadProgress: undefined,
      ...NO_ERROR,
      ...hint(isStartup ? "updateStartupChecking" : "updateManualChecking", { channel }),
    });
    try {
      const feed = { url: feedUrl, allowsPrereleases: channel === "alpha" };
      const release = await this.#reachFacility().check(feed);
      this.#change(judgeRelease(this.#state, release, this.#acceptsOlder));
    } catch (error) {
      return this.#fail(error, {
        checkedAt: readCurrentTime(),
        ...hint("updateCheckFailedDetail", { channel }),
      });
    } finally {
      this.#acceptsOlder = false;
    }
    await this.#readLocalizedNotes();
    return this.getState();
  }

  async downloadUpdate(): Promise<DesktopUpdateState> {
    const { supported, status, availableVersion: version } = this.#state;
    if (!supported || status === "downloading" || status === "downloaded") return this.getState();
    if (status !== "available" || !version) {
      return this.#change({
        status: "error",
        ...failure("updateDownloadRequiresNewVersion"),
        ...hint("updateNoDownloadAvailable"),
      });
    }
    const obstacle = this.#findObstacle();
    if (obstacle) return this.#change(obstacle);
    this.#change({
      status: "downloading",
      downloadProgress: NO_PROGRESS,
      ...NO_ERROR,
      ...hint("updateDownloadingVersion", { version }),
    });
    try {
      await this.#reachFacility().download((progress) => {
        this.#change({
          downloadProgress: normalizeProgress(progress),
          ...hint("updateDownloadingReadyToInstall"),
        });
      });
    } catch (error) {
      return this.#fail(error, hint("updateDownloadFailedDetail"));
    }
    return this.#change({
      status: "downloaded",
      downloadProgress: { ...NO_PROGRESS, percent: 100 },
      ...hint("updateDownloadedReady", { version }),
      // The user may have moved the application meanwhile.
      ...this.#findObstacle(),
    });
  }

  async installUpdate(): Promise<DesktopUpdateState> {
    const { supported, status } = this.#state;
    if (!supported) return this.getState();
    if (status !== "downloaded") {
      return this.#change({
        status: "error",
        ...failure("updateInstallRequiresDownload"),
        ...hint("updateCompleteDownloadFirst"),
      });
    }
    const obstacle = this.#findObstacle();
    if (obstacle) return this.#change(obstacle);
    try {
      await this.#reachFacility().quitAndInstall();
      return this.getState();
    } catch (error) {
      return this.#fail(error, {
        checkedAt: readCurrentTime(),
        ...hint("updateCheckOrDownloadFailed"),
      });
    }
  }

  /**
   * Follows another feed from now on. No check starts by itself. Everything stays as it was where `save`
   * can't write the channel down.
   */
  setReleaseChannel(channel: DesktopReleaseChannel, save = () => {}): DesktopUpdateState {
    const { status, channel: current } = this.#state;
    const isBusy = status === "checking" || status === "downloading" || status === "downloaded";
    if (isBusy && channel !== current) {
      throw new Error(
        "Cannot switch the Desktop release channel while an update is active or ready to install.",
      );
    }
    save();
    if (channel === current) return this.getState();
    this.#acceptsOlder = true;
    this.#state = createInitialState(this.#options, channel);
    return this.#change({});
  }

  #change(change: UpdateChange): DesktopUpdateState {
    const state = { ...this.#state, installReadiness: this.#readReadiness(), ...change };
    this.#state = { ...state, ...deriveFlags(state) };
    this.#options.onChange(this.getState());
    return this.getState();
  }

  #fail(error: unknown, change: UpdateChange): DesktopUpdateState {
    const described = formatUpdateError(error, this.#state.channel);
    return this.#change({ status: "error", ...described, ...change });
  }

  #reachFacility(): UpdateFacility {
    return (this.#facility ??= this.#options.createFacility());
  }

  #readReadiness(): InstallReadiness {
    return resolveMacAppInstallReadiness(this.#options);
  }

  /** Why the application can't be replaced where it lies, with what the user should do. */
  #findObstacle(): UpdateChange | undefined {
    const installReadiness = this.#readReadiness();
    if (installReadiness.canInstallInPlace) return undefined;
    const { recovery: message, recoveryI18n: messageI18n } = installReadiness;
    return { installReadiness, message, messageI18n, ...NO_ERROR };
  }

  async #readLocalizedNotes(): Promise<void> {
    const { availableVersion: version, feedUrl } = this.#state;
    if (!version) return;
    const notes = await fetchDesktopLocalizedReleaseNotes(feedUrl, version, this.#options.send);
    // Another release may have been found since.
    if (!notes || this.#state.availableVersion !== version) return;
    this.#change({
      releaseNotesVersion: version,
      releaseNotes: notes["zh-CN"],
      releaseNotesByLocale: notes,
    });
  }
}
