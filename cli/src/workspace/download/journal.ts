/**
 * Keeps a record of each download while its files are written. The next one undoes what a killed one has
 * left: a hidden folder, or a project of which half the files were replaced.
 */
import { readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { resolveOrvantaCliAuthDir } from "@orvanta/shared/auth-config";
import { tryParseJson } from "@orvanta/shared/json";
import {
  isProcessRunning,
  isStagedMoves,
  undoStagedMoves,
  writeJsonFileAtomically,
  type MoveJournal,
} from "@orvanta/shared/project-files";
import { removeWhenInterrupted } from "../left-files.ts";

export const downloadJournal: MoveJournal = {
  async note(staged) {
    // Files are moved without a pause, so a signal finds all of them moved or none.
    if (staged.moves.length === 0) removeWhenInterrupted(staged.staging, resolveOwnRecord());
    await writeJsonFileAtomically(resolveOwnRecord(), staged);
  },
  async forget() {
    await rm(resolveOwnRecord(), { force: true });
  },
};

export async function undoKilledDownloads(): Promise<void> {
  const folder = resolveRecordsFolder();
  for (const name of await readdir(folder).catch(() => [])) {
    const file = path.join(folder, name);
    const processId = Number.parseInt(name);
    // This one has not begun yet.
    if (processId !== process.pid && isProcessRunning(processId)) continue;
    const staged = tryParseJson(await readFile(file, "utf8"));
    const isDone = !isStagedMoves(staged) || (await undoStagedMoves(staged));
    if (isDone) await rm(file, { force: true });
  }
}

function resolveRecordsFolder(): string {
  return path.join(resolveOrvantaCliAuthDir(), "downloads");
}

/** A command downloads once, so its process names the record. */
function resolveOwnRecord(): string {
  return path.join(resolveRecordsFolder(), `${process.pid}.json`);
}
