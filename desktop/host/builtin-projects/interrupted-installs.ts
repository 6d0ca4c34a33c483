/** Brings back to order what was being installed or removed when the last process was killed. */
import { existsSync } from "node:fs";
import { mkdir, readdir, rename } from "node:fs/promises";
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
    const stagingRoot = installed.builtinProjectStagingRoot();
    await mkdir(stagingRoot, { recursive: true });
    return rename(root, path.join(stagingRoot, `${id}-${crypto.randomUUID()}`));
  }

  const record = await installed.readRecord(id);
  if (!record) return;
  const folder = installed.builtinProjectVersionRoot(id, record.version);
  if (!existsSync(folder)) {
    const backups = (await readdir(root)).filter((name) =>
      name.startsWith(record.version + BACKUP_MARK),
    );
    const newest = backups.sort().at(-1);
    if (!newest) return;
    await rename(path.join(root, newest), folder);
  }
  if (registeredFolder !== folder) {
    await registerBuiltinProjectFolder(folder, registrationOptions(entry));
  }
}
