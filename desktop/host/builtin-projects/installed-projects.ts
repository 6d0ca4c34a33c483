/**
 * Where installed built-in projects lie, and what is on record about them:
 *
 *     builtin-projects/
 *       .staging/<id>-<uuid>/      an install under way
 *       <id>/
 *         current.json             the installed version
 *         1.4.0/                   its files
 *         1.4.0.previous-<time>/   what the same version had before, while it is replaced
 */
import { access, readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { writeJsonFileAtomically } from "@orvanta/shared/project-files";
import { BUILTIN_IDS } from "./catalog.ts";
import { isMissing } from "./failures.ts";
import { resolveBuiltinProjectsRoot } from "./places.ts";
import { readDependency, selectBuiltinProjectResource } from "./release-index.ts";
import { SHA256_PATTERN } from "./release-manifest.ts";
import type { BuiltinProjectDependency, BuiltinProjectId, BuiltinProjectRelease } from "./types.ts";
import { isStableBuiltinVersion } from "./versions.ts";

export interface BuiltinInstalledVersion {
  version: string;
  /** Of the archive that it came in. */
  contentHash?: string;
  dependencies?: BuiltinProjectDependency[];
}

export const BACKUP_MARK = ".previous-";

export class InstalledProjects {
  readonly root: string;

  constructor(userDataDirectory: string) {
    this.root = resolveBuiltinProjectsRoot(userDataDirectory);
  }

  builtinProjectStagingRoot(): string {
    return path.join(this.root, ".staging");
  }

  builtinProjectRoot(id: BuiltinProjectId): string {
    return path.join(this.root, id);
  }

  builtinProjectVersionRoot(id: BuiltinProjectId, version: string): string {
    return path.join(this.builtinProjectRoot(id), version);
  }

  currentVersionPath(id: BuiltinProjectId): string {
    return path.join(this.builtinProjectRoot(id), "current.json");
  }

  /** Nothing where the project is not installed, or lacks the files that each has. */
  async readInstalledVersion(id: BuiltinProjectId): Promise<BuiltinInstalledVersion | undefined> {
    const record = await this.readRecord(id);
    if (!record) return undefined;
    const folder = this.builtinProjectVersionRoot(id, record.version);
    try {
      await Promise.all(
        ["package.json", "index.ts"].map((name) => access(path.join(folder, name))),
      );
      return record;
    } catch (error) {
      if (isMissing(error)) return undefined;
      const message = `Unable to inspect installed files for built-in project "${id}".`;
      throw new Error(message, { cause: error });
    }
  }

  /** What is on record, whether or not its files are there. */
  async readRecord(id: BuiltinProjectId): Promise<BuiltinInstalledVersion | undefined> {
    let text: string;
    try {
      text = await readFile(this.currentVersionPath(id), "utf8");
    } catch (error) {
      if (isMissing(error)) return undefined;
      const message = `Unable to read installed state for built-in project "${id}".`;
      throw new Error(message, { cause: error });
    }
    const record = tryParseJson(text);
    if (!isRecord(record) || !isStableBuiltinVersion(record.version)) return undefined;
    const { version, contentHash, dependencies } = record;
    const hasHash = typeof contentHash === "string" && SHA256_PATTERN.test(contentHash);
    return {
      version,
      ...(hasHash && { contentHash: contentHash.toLowerCase() }),
      ...(Array.isArray(dependencies) && {
        dependencies: dependencies.flatMap((one) => readDependency(one, BUILTIN_IDS) ?? []),
      }),
    };
  }

  writeInstalledVersion(id: BuiltinProjectId, record: BuiltinInstalledVersion): Promise<void> {
    return writeJsonFileAtomically(this.currentVersionPath(id), record);
  }

  removeRecord(id: BuiltinProjectId): Promise<void> {
    return rm(this.currentVersionPath(id), { force: true });
  }

  /** Older versions and backups. What can't be deleted is tried again after the next install. */
  async removeUnusedVersions(id: BuiltinProjectId, currentVersion: string): Promise<void> {
    const root = this.builtinProjectRoot(id);
    const entries = await readdir(root, { withFileTypes: true });
    const unused = entries.filter((entry) => entry.isDirectory() && entry.name !== currentVersion);
    await Promise.allSettled(unused.map(({ name }) => removeFolder(path.join(root, name))));
  }
}

/** Whether a release is what is installed. An archive may change without its version. */
export function isInstalledRelease(
  { version, contentHash }: BuiltinInstalledVersion,
  release: BuiltinProjectRelease,
  machine: { platform: string; arch: string },
): boolean {
  const resource = selectBuiltinProjectResource(release, machine);
  return version === release.version && (!resource || contentHash === resource.sha256);
}

/** A missing one is fine. */
export function removeFolder(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true, maxRetries: 3 });
}
