/** Brings back to order what was being installed or removed when the last process was killed. */
import { existsSync } from "node:fs";
import { mkdir, readdir, stat } from "node:fs/promises";
import path from "node:path";
import { renamePath } from "@orvanta/shared/rename";
import {
  listRegisteredLocalProjects,
  registerBuiltinProjectFolder,
  removeBuiltinProjectRegistration,
} from "../local-projects/index.ts";
import {
  BUILTIN_PROJECTS,
  registrationOptions,
  type BuiltinProjectCatalogEntry,
} from "./catalog.ts";
import { isMissing } from "./failures.ts";
import { BACKUP_MARK, InstalledProjects } from "./installed-projects.ts";

/** One that can't be restored must not keep the application from its start. */
export async function restoreInterruptedInstalls(userDataDirectory: string): Promise<void> {
  const installed = new InstalledProjects(userDataDirectory);
  const found = BUILTIN_PROJECTS.filter(({ id }) => existsSync(installed.builtinProjectRoot(id)));
  if (found.length === 0) return;
  const projects = await listRegisteredLocalProjects();
  for (const entry of found) {
    const registered = projects.find(({ id }) => id === entry.workflowId);
    if (registered?.origin === "user") continue;
    await restore(installed, entry, registered?.folderPath).catch((error: unknown) => {
      console.warn(`[builtin-projects] ${entry.id} can't be restored:`, error);
    });
  }
}

async function restore(
  installed: InstalledProjects,
  entry: BuiltinProjectCatalogEntry,
  registeredFolder: string | undefined,
): Promise<void> {
  const { id, workflowId } = entry;
  const root = installed.builtinProjectRoot(id);
  const recordedAt = await readChangeTime(installed.currentVersionPath(id));
  if (recordedAt === undefined) {
    // Its first install had not come to its end, or its removal.
    if (registeredFolder && path.dirname(registeredFolder) === root) {
      await removeBuiltinProjectRegistration(workflowId);
    }
    return discard(installed, root);
  }

  const record = await installed.readRecord(id);
  if (!record) return;
  const folder = installed.builtinProjectVersionRoot(id, record.version);
  const backup = await findNewestBackup(folder);
  // The record is written when the files that took the place of the backup have been accepted.
  if (backup && (!existsSync(folder) || backup.madeAt > recordedAt)) {
    if (existsSync(folder)) await discard(installed, folder);
    await renamePath(backup.folder, folder);
  }
  if (existsSync(folder) && registeredFolder !== folder) {
    await registerBuiltinProjectFolder(folder, registrationOptions(entry));
  }
}

/** Nothing for a file that isn't there. One that can't be looked at is a failure. */
async function readChangeTime(file: string): Promise<number | undefined> {
  try {
    return (await stat(file)).mtimeMs;
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

/** What a version had before the same version was installed anew. */
async function findNewestBackup(
  versionRoot: string,
): Promise<{ folder: string; madeAt: number } | undefined> {
  const start = path.basename(versionRoot) + BACKUP_MARK;
  const times = (await readdir(path.dirname(versionRoot)))
    .filter((name) => name.startsWith(start))
    .map((name) => Number(name.slice(start.length)));
  if (times.length === 0) return undefined;
  const madeAt = Math.max(...times);
  return { folder: versionRoot + BACKUP_MARK + madeAt, madeAt };
}

/** Gone at once; the files are deleted when nobody waits for that. */
async function discard(installed: InstalledProjects, folder: string): Promise<void> {
  const stagingRoot = installed.builtinProjectStagingRoot();
  await mkdir(stagingRoot, { recursive: true });
  await renamePath(folder, path.join(stagingRoot, crypto.randomUUID()));
}
