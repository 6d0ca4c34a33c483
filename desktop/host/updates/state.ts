/** The update state: how it begins, what follows from it, and how each outcome changes it. */
import { readCurrentTime } from "@orvanta/shared/records";
import type { DesktopReleaseChannel } from "../configuration/index.ts";
import type { UpdateRelease } from "./facility.ts";
import { hint } from "./messages.ts";
import type { DesktopUpdateState, DownloadProgress, LocalizedReleaseNotes } from "./types.ts";
import { isNewerDesktopVersion } from "./versions.ts";

/** The application that is running; nothing of it changes before the next start. */
export interface RunningApplication {
  version: string;
  releaseNotes: LocalizedReleaseNotes;
  platform: NodeJS.Platform;
  isPackaged: boolean;
  /** The host on which the feeds of all channels lie; empty in a build that has none. */
  feedHost: string;
}

/**
 * Holds only what changes. When it is spread over a state, a key that is left out keeps its old
 * value, while one set to undefined clears it.
 */
export type UpdateChange = Partial<DesktopUpdateState>;

export const NO_ERROR = { error: undefined, errorI18n: undefined } satisfies UpdateChange;

/**
 * Spelled out as undefined, since an offer from an earlier check would otherwise outlive a check
 * that finds nothing.
 */
const NO_OFFER = {
  availableVersion: undefined,
  releaseName: undefined,
  releaseDate: undefined,
  releaseNotesVersion: undefined,
  releaseNotes: undefined,
  releaseNotesByLocale: undefined,
} satisfies UpdateChange;

/**
 * Assumes that the application can be replaced where it lies; the place itself isn't examined
 * here.
 */
export function createInitialState(
  application: RunningApplication,
  channel: DesktopReleaseChannel,
): DesktopUpdateState {
  const { version, releaseNotes, platform, feedHost } = application;
  // One value decides twice: that there is a reason makes the state unsupported, and the reason is
  // also the key of the text shown.
  const reason = findReasonAgainstUpdates(application);
  // Other platforms get the macOS hint here too, but it isn't used for them, as they have a reason
  // against updates.
  const channelHint = platform === "win32" ? "updateWindowsChannelHint" : "updateMacChannelHint";
  return {
    status: reason ? "unsupported" : "idle",
    currentVersion: version,
    currentReleaseNotes: releaseNotes["zh-CN"],
    currentReleaseNotesByLocale: releaseNotes,
    feedUrl: feedHost && `https://${feedHost}/desktop/${channel}/`,
    channel,
    platform,
    supported: !reason,
    canCheck: !reason,
    canDownload: false,
    canInstall: false,
    ...(reason ? hint(reason) : hint(channelHint, { channel })),
    installReadiness: { canInstallInPlace: true },
  };
}

/**
 * The first reason that applies is the one told: a development build on Linux hears of development
 * mode, not of its platform.
 */
function findReasonAgainstUpdates({ isPackaged, platform, feedHost }: RunningApplication) {
  if (!isPackaged) return "updateDevelopmentModeUnsupported";
  if (platform !== "darwin" && platform !== "win32") return "updatePlatformUnsupported";
  return feedHost ? undefined : "updateFeedMissing";
}

/** What the user can do next. */
export function deriveFlags(state: DesktopUpdateState) {
  const { supported, status, availableVersion, installReadiness } = state;
  // An application in the wrong place may still check and learn of a new version, but it can
  // neither download nor install it.
  const canReplace = supported && installReadiness.canInstallInPlace;
  return {
    canCheck: supported && status !== "checking" && status !== "downloading",
    canDownload: canReplace && status === "available" && !!availableVersion,
    canInstall: canReplace && status === "downloaded",
  };
}

/** Whether what the feed holds is offered: a newer version, and an older one only where that is allowed. */
export function judgeRelease(
  state: DesktopUpdateState,
  release: UpdateRelease | undefined,
  acceptsOlder: boolean,
): UpdateChange {
  const { currentVersion, channel, installReadiness } = state;
  const version = release?.version?.trim() ?? "";
  const checkedAt = readCurrentTime();
  // Comes before the question of older versions, so the running version is never offered again,
  // even where older ones are allowed. A facility that finds nothing to offer ends here too.
  if (!release || version === currentVersion) {
    return {
      status: "not-available",
      ...NO_OFFER,
      releaseName: release?.name,
      releaseDate: release?.date,
      checkedAt,
      ...hint("updateUpToDate", { channel, version: currentVersion }),
    };
  }
  // With 1.5.0 running, 1.4.0 is refused as not newer, but becomes available if `acceptsOlder` is
  // set. A version that is missing or blank was turned into "" above and is refused in either
  // case.
  if (!version || !(acceptsOlder || isNewerDesktopVersion(version, currentVersion))) {
    const refusal = version
      ? hint("updateChannelVersionNotNewer", { channel, availableVersion: version, currentVersion })
      : hint("updateChannelVersionInvalid", { channel });
    return { status: "not-available", ...NO_OFFER, checkedAt, ...refusal };
  }
  const { canInstallInPlace } = installReadiness;
  // The localized notes are cleared because those of an earlier offer would otherwise stand beside
  // this version.
  return {
    status: "available",
    availableVersion: version,
    releaseName: release.name ?? null,
    releaseDate: release.date,
    releaseNotesVersion: version,
    releaseNotes: release.notes,
    releaseNotesByLocale: undefined,
    checkedAt,
    ...hint(canInstallInPlace ? "updateAvailableMessage" : "updateAvailableInstallBlocked", {
      version,
    }),
  };
}

/** What a feed or a network tells may be no number. */
export function normalizeProgress(progress: DownloadProgress): DownloadProgress {
  // Must come before the percentage is limited to its range. Without a length from the server,
  // `StaticFeed` divides by 0 and tells Infinity: read first, that becomes 0, while limiting it
  // first would show 100.
  const read = (value: number) => (Number.isFinite(value) ? value : 0);
  return {
    percent: Math.min(Math.max(read(progress.percent), 0), 100),
    transferred: read(progress.transferred),
    total: read(progress.total),
    bytesPerSecond: read(progress.bytesPerSecond),
  };
}
