/**
 * Changes that take more than one write. The registry knows of them from before their first step until
 * after their last, so that the next start can finish what a killed process has left half done.
 */
import { isRecord } from "@orvanta/shared/json";
import { isStagedMoves, type Move, type StagedMoves } from "@orvanta/shared/project-files";

/** A project that goes on under another id. */
export interface ProjectIdChange {
  previousId: string;
  projectId: string;
  /** The name under which its runs kept their values so far. */
  previousName: string;
}

/** New projects, which are written into a hidden folder and then all moved to their places. */
export interface ProjectArrival extends StagedMoves {
  /** Empty until all of them are written; from then on they are registered. */
  moves: ProjectMove[];
}

interface ProjectMove extends Move {
  projectId: string;
}

export interface UnfinishedChanges {
  idChanges: ProjectIdChange[];
  arrivals: ProjectArrival[];
  /** Of the files of registered projects. */
  replacements: StagedMoves[];
}

export function readUnfinishedChanges(stored: Record<string, unknown>): UnfinishedChanges {
  return {
    idChanges: readList(stored.idChanges).filter(isProjectIdChange),
    arrivals: readList(stored.arrivals).filter(isProjectArrival),
    replacements: readList(stored.replacements).filter(isStagedMoves),
  };
}

/** Only what there is: usually nothing. */
export function serializeUnfinishedChanges({
  idChanges,
  arrivals,
  replacements,
}: UnfinishedChanges): Partial<UnfinishedChanges> {
  return {
    ...(idChanges.length > 0 && { idChanges }),
    ...(arrivals.length > 0 && { arrivals }),
    ...(replacements.length > 0 && { replacements }),
  };
}

function isProjectIdChange(value: unknown): value is ProjectIdChange {
  const fields = ["previousId", "projectId", "previousName"];
  return isRecord(value) && fields.every((field) => typeof value[field] === "string");
}

function isProjectArrival(value: unknown): value is ProjectArrival {
  return (
    isStagedMoves(value) &&
    value.moves.every((move) => typeof (move as Partial<ProjectMove>).projectId === "string")
  );
}

function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
