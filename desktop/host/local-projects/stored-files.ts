import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { DATA_FOLDERS } from "./registry/index.ts";
import { getUserDataDirectory } from "./state.ts";

/**
 * Those of the managed files that runs have kept: a value or a document names them. Fails where something can't be
 * read, which may name them, too.
 */
export async function findStoredFiles(fileIds: readonly string[]): Promise<Set<string>> {
  const unfound = new Set(fileIds);
  const userData = getUserDataDirectory();
  for (const folder of DATA_FOLDERS) await search(path.join(userData, folder), unfound);
  return new Set(fileIds).difference(unfound);
}

async function search(folder: string, unfound: Set<string>): Promise<void> {
  const entries = readIfThere(() => readdirSync(folder, { withFileTypes: true })) ?? [];
  for (const entry of entries) {
    if (unfound.size === 0) return;
    await pauseWhenDue();
    const file = path.join(folder, entry.name);
    if (entry.isDirectory()) await search(file, unfound);
    // Summaries say nothing that the file beside them doesn't say.
    else if (!entry.name.endsWith(".meta.json")) strikeNamed(file, unfound);
  }
}

function strikeNamed(file: string, unfound: Set<string>): void {
  const text = readIfThere(() => readFileSync(file, "latin1")) ?? "";
  for (const [name] of text.matchAll(/wf_[\w-]+/g)) {
    // More may follow an id, as in a key of the program's own.
    for (const id of unfound) if (name.startsWith(id)) unfound.delete(id);
  }
}

/** Runs go on meanwhile: what was there a moment ago may be gone. */
function readIfThere<Content>(read: () => Content): Content | undefined {
  try {
    return read();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}
