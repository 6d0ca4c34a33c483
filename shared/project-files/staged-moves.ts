/**
 * Lets new files appear all at once, or not at all. They are written into a hidden folder beside their
 * places, and then moved.
 */
import { randomUUID } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import { renamePath } from "@orvanta/shared/rename";
import { moveAllOrNone, undoMoves, UndoError, type Move } from "./moves.ts";

export interface StagedMoves {
  /** The hidden folder. */
  staging: string;
  /** Empty until all new files are written. */
  moves: Move[];
}

/** Remembers moves for as long as a killed process would leave them half done. */
export interface MoveJournal {
  /** Called before the first write, and again before the first move. */
  note(staged: StagedMoves): Promise<void>;
  forget(staging: string): Promise<void>;
}

export function createStagingPath(parent: string): string {
  return path.join(parent, `.orvanta-${randomUUID()}.tmp`);
}

/** `write` fills the folder `next` and answers what is to be moved; old files may go to `previous`. */
export async function moveStagedFiles(
  parent: string,
  journal: MoveJournal,
  write: (next: string, previous: string) => Promise<Move[]>,
): Promise<void> {
  const staging = createStagingPath(parent);
  await journal.note({ staging, moves: [] });
  try {
    const next = nextFilesFolder(staging);
    await mkdir(next, { recursive: true });
    const moves = await write(next, path.join(staging, "previous"));
    await journal.note({ staging, moves });
    moveAllOrNone(moves);
    await removeStaging(staging);
  } catch (error) {
    if (!(error instanceof UndoError)) await removeStaging(staging);
    throw error;
  } finally {
    await journal.forget(staging).catch(() => {}); // Nothing is left to be undone.
  }
}

/**
 * Puts everything back that a killed process was about to move. Answers whether the journal may forget it:
 * a disk that is gone may be back another time.
 */
export async function undoStagedMoves({ staging, moves }: StagedMoves): Promise<boolean> {
  if (!existsSync(path.dirname(staging))) return false;
  if (existsSync(nextFilesFolder(staging))) undoMoves(moves);
  await removeStaging(staging);
  return true;
}

/** Reads what a journal has kept. */
export function isStagedMoves(value: unknown): value is StagedMoves {
  return (
    isRecord(value) &&
    typeof value.staging === "string" &&
    // The folder will be removed with all that it holds.
    /^\.orvanta-.+\.tmp$/.test(path.basename(value.staging)) &&
    Array.isArray(value.moves) &&
    value.moves.every(
      (move) => isRecord(move) && typeof move.from === "string" && typeof move.to === "string",
    )
  );
}

/** While it is there, the moves may be half done. */
function nextFilesFolder(staging: string): string {
  return path.join(staging, "next");
}

async function removeStaging(staging: string): Promise<void> {
  const next = nextFilesFolder(staging);
  try {
    // In one step: a process that is killed from here on leaves nothing to be undone.
    if (existsSync(next)) await renamePath(next, path.join(staging, "done"));
    await rm(staging, { recursive: true, force: true, maxRetries: 3 });
  } catch {
    // Nothing in the project depends on it.
  }
}
