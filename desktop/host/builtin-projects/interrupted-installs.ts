/** Brings back to order what was being installed or removed when the last process was killed. */
import { existsSync } from "node:fs";
import { mkdir, readdir, rename, stat } from "node:fs/promises";
import path from "node:path";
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
import { BACKUP_MARK, InstalledProjects } from "./installed-projects.ts";
import type { BuiltinProjectId } from "./types.ts";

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
  if (!existsSync(installed.currentVersionPath(id))) {
    // Its first install had not come to its end, or its removal.
    if (registeredFolder && path.dirname(registeredFolder) === root) {
      await removeBuiltinProjectRegistration(workflowId);
    }
    return discard(installed, root);
  }

  const record = await installed.readRecord(id);
  if (!record) return;
  const folder = installed.builtinProjectVersionRoot(id, record.version);
  const backup = await findUnfinishedReplacement(installed, id, folder);
  if (backup) {
    if (existsSync(folder)) await discard(installed, folder);
    await rename(backup, folder);
  }
  if (existsSync(folder) && registeredFolder !== folder) {
    await registerBuiltinProjectFolder(folder, registrationOptions(entry));
  }
}

/**
 * What the recorded version had before the same version was put in its place anew. That has come to its
 * end when the record was written after the backup was made.
 */
async function findUnfinishedReplacement(
  installed: InstalledProjects,
  id: BuiltinProjectId,
  folder: string,
): Promise<string | undefined> {
  const start = path.basename(folder) + BACKUP_MARK;
  const names = await readdir(installed.builtinProjectRoot(id));
  const newest = names
    .filter((name) => name.startsWith(start))
    .sort()
    .at(-1);
  if (!newest) return undefined;
  const { mtimeMs } = await stat(installed.currentVersionPath(id));
  const isFinished = existsSync(folder) && mtimeMs > Number(newest.slice(start.length));
  return isFinished ? undefined : path.join(installed.builtinProjectRoot(id), newest);
}

/** At once: the files are deleted when nobody waits for them. */
async function discard(installed: InstalledProjects, folder: string): Promise<void> {
  const stagingRoot = installed.builtinProjectStagingRoot();
  await mkdir(stagingRoot, { recursive: true });
  await rename(folder, path.join(stagingRoot, crypto.randomUUID()));
}
