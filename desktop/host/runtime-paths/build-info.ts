/*
 * Finds out which versions the application consists of. A packaged application reads them from a
 * file of its build; otherwise they come from the package.json of the repository and the running
 * Node. Both ways read synchronously and throw on a missing or empty field, so a caller gets all
 * the versions or an error.
 */
import { readFileSync } from "node:fs";
import path from "node:path";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";

/** The versions that a build of the application is made of. */
export interface DesktopBuildInfo {
  desktopVersion: string;
  /** The runtime library; a project runs only when it suits this version. */
  coreVersion: string;
  cliVersion: string;
  /** The source revision, or "development". */
  commitSha: string;
  nodeVersion: string;
}

/**
 * Must name every field of DesktopBuildInfo: the cast in readDesktopBuildInfo hides one that is
 * left out.
 */
const FIELDS = ["desktopVersion", "coreVersion", "cliVersion", "commitSha", "nodeVersion"] as const;

/** A stable version, or an alpha version with its date. */
export const EXACT_RELEASE_VERSION_PATTERN = /^\d+\.\d+\.\d+(?:-\d{11})?$/;

function readField(record: Record<string, unknown>, key: string): string {
  const text = readTrimmedString(record[key]);
  if (!text) throw new Error(`Desktop build info field ${key} must be a string.`);
  return text;
}

function readDependency(packageJson: Record<string, unknown>, name: string): string {
  const { dependencies } = packageJson;
  if (!isRecord(dependencies)) {
    throw new Error("Desktop package dependencies are missing from package.json.");
  }
  // A range such as "^1.2.3" fails the check below, since it doesn't name one version; "1.2.3"
  // passes.
  const version = readField(dependencies, name);
  if (!EXACT_RELEASE_VERSION_PATTERN.test(version)) {
    throw new Error(`Desktop dependency ${name} must use an exact stable or dated Alpha version.`);
  }
  return version;
}

export function readDesktopBuildInfo(options: {
  isPackaged: boolean;
  appPath?: string;
  repoRoot: string;
}): DesktopBuildInfo {
  if (options.isPackaged) {
    const file = path.join(options.appPath ?? options.repoRoot, "out", "build-info.json");
    const info: unknown = JSON.parse(readFileSync(file, "utf8"));
    if (!isRecord(info)) throw new Error("Desktop build info root must be an object.");
    // Copies only the known fields. Here the versions need only be there; their form isn't
    // checked.
    const entries = FIELDS.map((key) => [key, readField(info, key)]);
    return Object.fromEntries(entries) as DesktopBuildInfo;
  }
  const packageJson: unknown = JSON.parse(
    readFileSync(path.join(options.repoRoot, "package.json"), "utf8"),
  );
  if (!isRecord(packageJson)) throw new Error("package.json root must be an object.");
  return {
    desktopVersion: readField(packageJson, "version"),
    coreVersion: readDependency(packageJson, "orvanta"),
    cliVersion: readDependency(packageJson, "@orvanta/cli"),
    commitSha: "development",
    nodeVersion: process.versions.node,
  };
}
