import { lstatSync, mkdirSync } from "node:fs";
import path from "node:path";
import { renamePathSync } from "@orvanta/shared/rename";

export interface Move {
  from: string;
  to: string;
}

/**
 * Renames files and folders one after another. When one can't be moved, those before it go back to
 * where they were.
 */
export function moveAllOrNone(moves: readonly Move[]): void {
  const done: Move[] = [];
  try {
    for (const move of moves) {
      mkdirSync(path.dirname(move.to), { recursive: true });
      // A rename would replace it, for example where only the case of a name differs.
      if (lstatSync(move.to, { throwIfNoEntry: false }))
        throw new Error(`${move.to} is in the way.`);
      renamePathSync(move.from, move.to);
      done.push(move);
    }
  } catch (error) {
    for (const { from, to } of done.reverse()) {
      try {
        renamePathSync(to, from);
      } catch (cause) {
        throw new UndoError(to, from, cause);
      }
    }
    throw error;
  }
}

/** Puts back what a killed process has moved, however far it came. */
export function undoMoves(moves: readonly Move[]): void {
  const isPresent = (place: string) => lstatSync(place, { throwIfNoEntry: false }) !== undefined;
  for (const { from, to } of moves.toReversed()) {
    if (isPresent(to) && !isPresent(from)) renamePathSync(to, from);
  }
}

/** Names the place of what could not be put back. Nothing around it may be removed then. */
export class UndoError extends Error {
  constructor(place: string, target: string, cause: unknown) {
    super(`The project's files could not be put back: move ${place} to ${target}.`, { cause });
  }
}
