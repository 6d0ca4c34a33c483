/** What there is to say of the application's updates, in the current language. */
import {
  translateDesktop,
  translateOrvantaI18nDescriptor,
  type MessageKey,
} from "@orvanta/shared/i18n";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { normalizeReleaseVersion } from "../../model/releases/index.ts";
import type { DesktopUpdates, UpdateAction } from "../../store/index.ts";

/** With a "v" before what is a version of three numbers. */
export function formatDesktopVersionLabel(version: string): string {
  const text = normalizeReleaseVersion(version);
  return /^\d+\.\d+\.\d+([-+]|$)/.test(text) ? `v${text}` : text;
}

/**
 * A channel other than "alpha" reads as stable.
 */
export function formatReleaseChannelLabel(channel: DesktopUpdateState["channel"]): string {
  return translateDesktop(channel === "alpha" ? "releaseChannelAlpha" : "releaseChannelStable");
}

interface UpdateStatus {
  label: MessageKey<"desktop">;
  variant: "default" | "muted" | "running" | "success" | "warning" | "error";
}

/**
 * The Record type makes a status without an entry a type error. The labels are message keys, not
 * texts, so whoever shows one translates it in the language of that moment.
 */
export const UPDATE_STATUSES: Record<DesktopUpdateState["status"], UpdateStatus> = {
  idle: { label: "updateStatusIdle", variant: "default" },
  checking: { label: "updateStatusChecking", variant: "running" },
  available: { label: "updateStatusAvailable", variant: "success" },
  "not-available": { label: "updateStatusNotAvailable", variant: "muted" },
  downloading: { label: "downloadingStatus", variant: "running" },
  downloaded: { label: "updateStatusDownloaded", variant: "success" },
  error: { label: "updateStatusError", variant: "error" },
  unsupported: { label: "updateStatusUnsupported", variant: "warning" },
};

/**
 * With satisfies, an action without a message is a type error, yet the values keep their literal
 * types.
 */
const FAILED_ACTIONS = {
  check: "checkUpdateFailed",
  download: "downloadUpdateFailed",
  install: "installUpdateFailed",
} satisfies Record<UpdateAction, MessageKey<"desktop">>;

/** How things stand, and what has gone wrong: also with the question that the host did not answer. */
export function describeUpdate(state: DesktopUpdateState, failure: DesktopUpdates["failure"]) {
  // A failure outranks the state, whose own status and texts are then left out. With an action,
  // the message names the step that failed and the detail goes into a generic sentence; without
  // one, reading the state itself failed and the detail stands alone.
  if (failure) {
    const { action, detail } = failure;
    return {
      status: "error" as const,
      message: translateDesktop(action ? FAILED_ACTIONS[action] : "readUpdateStateFailed"),
      error: action ? translateDesktop("updateErrorGeneric", { detail }) : detail,
    };
  }
  const { status, message, messageI18n, error = "", errorI18n } = state;
  // An empty message counts as none here, so the hint about the channel takes its place before it
  // is handed on as the plain text beside the descriptor.
  const hint = message || translateDesktop("checkChannelHint", { channel: state.channel });
  return {
    status,
    message: translateOrvantaI18nDescriptor(messageI18n, hint),
    error: translateOrvantaI18nDescriptor(errorI18n, error),
  };
}

/** Why the application can't be replaced where it lies, and what the user should do. */
export function describeBlockedInstall({ installReadiness }: DesktopUpdateState): string {
  // The empty string means that nothing blocks the installation, so a caller can test the result
  // for truth.
  if (installReadiness.canInstallInPlace) return "";
  const { message, messageI18n, recovery, recoveryI18n, appPath } = installReadiness;
  // The parts are joined with nothing between them, so a space or line break has to be in the
  // translated texts. Without an appPath the last part is empty.
  return [
    translateOrvantaI18nDescriptor(messageI18n, message),
    translateDesktop("installBlockedRecovery", {
      recovery: translateOrvantaI18nDescriptor(recoveryI18n, recovery),
    }),
    appPath ? translateDesktop("installBlockedCurrentPath", { path: appPath }) : "",
  ].join("");
}

export function readUpdateProgress({ downloadProgress }: DesktopUpdateState): number {
  // No progress yet counts as 0. Rounding turns 41.4 into 41 and 99.6 into 100, so 100 can appear
  // while the status is still "downloading".
  return Math.round(downloadProgress?.percent ?? 0);
}

/**
 * Meant for a state with a version waiting: a status other than "downloading" or "downloaded",
 * even "idle", gets the text for an available version. VersionRecords checks the status before it
 * calls this.
 */
export function formatPendingVersionDetail(state: DesktopUpdateState): string {
  const { status } = state;
  if (status === "downloading") {
    return translateDesktop("pendingVersionDownloading", { progress: readUpdateProgress(state) });
  }
  return translateDesktop(
    status === "downloaded" ? "pendingVersionDownloaded" : "pendingVersionAvailable",
  );
}
