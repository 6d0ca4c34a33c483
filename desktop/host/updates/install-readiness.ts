/**
 * Whether an update can take the place of the running application. macOS runs an application that was just
 * downloaded from a place that nobody can write to, and a mounted image never changes.
 */
import { accessSync, constants, statSync } from "node:fs";
import path from "node:path";
import { createUpdateText, type UpdateTextKey } from "./messages.ts";
import type { BlockedInstallReason, InstallReadiness } from "./types.ts";

interface InstalledApplication {
  platform: NodeJS.Platform;
  isPackaged: boolean;
  executablePath?: string;
  homeDirectory?: string;
  /** Whether the folder that holds the bundle can be written to; looked up where it isn't given. */
  isParentWritable?: boolean;
}

const MESSAGES: Record<BlockedInstallReason, UpdateTextKey> = {
  unknown: "updateReadinessUnknown",
  "app-translocation": "updateReadinessAppTranslocation",
  downloads: "updateReadinessDownloads",
  "mounted-volume": "updateReadinessMountedVolume",
  "not-writable": "updateReadinessNotWritable",
  "not-in-applications": "updateReadinessNotInApplications",
};

const RECOVERIES: { [Reason in BlockedInstallReason]?: UpdateTextKey } = {
  "app-translocation": "updateRecoveryAppTranslocation",
  "not-writable": "updateRecoveryNotWritable",
};

export function resolveMacAppInstallReadiness(application: InstalledApplication): InstallReadiness {
  const { platform, isPackaged, executablePath, homeDirectory } = application;
  if (platform !== "darwin" || !isPackaged) return { canInstallInPlace: true };
  const appPath = resolveMacAppBundlePath(executablePath);
  if (!appPath) return createBlockedInstallReadiness("unknown", executablePath);
  const isIn = (folder: string) => isPathWithin(appPath, folder);
  const isInHome = (folder: string) => !!homeDirectory && isIn(`${homeDirectory}/${folder}`);
  const block = (reason: BlockedInstallReason) => createBlockedInstallReadiness(reason, appPath);
  if (toComparedPath(appPath).includes("/apptranslocation/")) return block("app-translocation");
  if (isInHome("downloads")) return block("downloads");
  if (isIn("/volumes")) return block("mounted-volume");
  if (!isIn("/applications") && !isInHome("applications")) {
    return block("not-in-applications");
  }
  const isWritable = application.isParentWritable ?? canWriteMacAppParentDirectory(appPath);
  return isWritable === false ? block("not-writable") : { canInstallInPlace: true, appPath };
}

/** The folder that the user knows as the application. */
function resolveMacAppBundlePath(executablePath?: string): string | undefined {
  const program = executablePath && path.posix.normalize(executablePath);
  return program && (/^.*?\.app/is.exec(program)?.[0] ?? program);
}

/** Nothing when it can't be told. */
function canWriteMacAppParentDirectory(appPath: string): boolean | undefined {
  try {
    if (!statSync(appPath).isDirectory()) return undefined;
    accessSync(path.dirname(appPath), constants.W_OK);
    return true;
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    return ["EACCES", "EPERM", "EROFS"].includes(code) ? false : undefined;
  }
}

function createBlockedInstallReadiness(
  reason: BlockedInstallReason,
  appPath: string | undefined,
): InstallReadiness {
  const message = createUpdateText(MESSAGES[reason]);
  const recovery = createUpdateText(RECOVERIES[reason] ?? "updateRecoveryMoveToApplications");
  return {
    canInstallInPlace: false,
    reason,
    appPath,
    message: message.text,
    messageI18n: message.descriptor,
    recovery: recovery.text,
    recoveryI18n: recovery.descriptor,
  };
}

/** macOS takes upper and lower case for the same. */
function toComparedPath(place: string): string {
  return path.posix.normalize(place).replace(/\/+$/, "").toLowerCase();
}

function isPathWithin(place: string, parent: string): boolean {
  return `${toComparedPath(place)}/`.startsWith(`${toComparedPath(parent)}/`);
}
