import type { OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { DesktopReleaseChannel } from "../configuration/index.ts";

type DesktopUpdateStatus =
  | "idle"
  /** Nothing can be checked here, and nobody is asked. */
  | "unsupported"
  | "checking"
  | "available"
  | "not-available"
  | "downloading"
  /** Waits for a restart that installs it. */
  | "downloaded"
  | "error";

/** Markdown texts. */
export interface LocalizedReleaseNotes {
  "zh-CN"?: string;
  en?: string;
}

export interface DownloadProgress {
  /** 0 to 100. */
  percent: number;
  /** In bytes. */
  transferred: number;
  total: number;
  bytesPerSecond: number;
}

/** Everything that a page shows of the application's updates. */
export interface DesktopUpdateState {
  status: DesktopUpdateStatus;
  currentVersion: string;
  /** In Chinese, as everything here that has no locale beside it. */
  currentReleaseNotes?: string;
  currentReleaseNotesByLocale?: LocalizedReleaseNotes;
  /** Empty in a build that has no feed. */
  feedUrl: string;
  channel: DesktopReleaseChannel;
  platform: NodeJS.Platform;
  supported: boolean;
  canCheck: boolean;
  canDownload: boolean;
  canInstall: boolean;
  /** What there is to say, for a page that can't translate the descriptor. */
  message: string;
  messageI18n: OrvantaI18nDescriptor;
  installReadiness: InstallReadiness;
  availableVersion?: string;
  releaseName?: string | null;
  releaseDate?: string;
  /** The version that the notes tell of. */
  releaseNotesVersion?: string;
  releaseNotes?: string;
  releaseNotesByLocale?: LocalizedReleaseNotes;
  /** When the last check came to its end, in ISO 8601. */
  checkedAt?: string;
  downloadProgress?: DownloadProgress;
  /** The last failure, as `message`. */
  error?: string;
  errorI18n?: OrvantaI18nDescriptor;
}

/** Whether an update can be put in the place of the running application. */
export type InstallReadiness =
  | { canInstallInPlace: true; appPath?: string }
  | {
      canInstallInPlace: false;
      reason: BlockedInstallReason;
      appPath?: string;
      message: string;
      messageI18n: OrvantaI18nDescriptor;
      /** What the user should do. */
      recovery: string;
      recoveryI18n: OrvantaI18nDescriptor;
    };

export type BlockedInstallReason =
  | "unknown"
  | "app-translocation"
  | "downloads"
  | "mounted-volume"
  | "not-writable"
  | "not-in-applications";
