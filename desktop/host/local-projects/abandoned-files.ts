import { readdirSync } from "node:fs";
import path from "node:path";
import { pauseWhenDue, removeIfAbandoned } from "@orvanta/shared/project-files";
import { getUserDataDirectory } from "./state.ts";
import { DATA_FOLDERS } from "./registry/index.ts";

/** Removes the temporary files that killed processes have left beside the registry and among stored values. */
export async function removeAbandonedFiles(): Promise<void> {
  const userData = getUserDataDirectory();
  await removeFrom(userData, false);
  for (const folder of DATA_FOLDERS) await removeFrom(path.join(userData, folder), true);
}

async function removeFrom(folder: string, isDeep: boolean): Promise<void> {
  await pauseWhenDue();
  let entries;
  try {
    entries = readdirSync(folder, { withFileTypes: true });
  } catch {
    return; // There is none, or it has just gone.
  }
  for (const entry of entries) {
    const file = path.join(folder, entry.name);
    if (entry.isDirectory() && isDeep) await removeFrom(file, true);
    if (entry.isFile() && entry.name.endsWith(".tmp")) removeIfAbandoned(file);
  }
}
