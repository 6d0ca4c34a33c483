/**
 * Changes that take more than one write. The registry knows of them from before their first step until
 * after their last, so that the next start can finish what a killed process has left half done.
 */
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import type { Move, Replacement } from "@orvanta/shared/project-files";

/** A project that goes on under another id. */
export interface ProjectIdChange {
  previousId: string;
  projectId: string;
  /** The name under which its runs kept their values so far. */
  previousName: string;
}

/** New projects, which are written into a hidden folder and then all moved to their places. */
export interface ProjectArrival {
  staging: string;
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
  replacements: Replacement[];
}

export function readUnfinishedChanges(stored: Record<string, unknown>): UnfinishedChanges {
  return {
    idChanges: readList(stored.idChanges).filter((change) =>
      hasTexts<ProjectIdChange>(change, ["previousId", "projectId", "previousName"]),
    ),
    arrivals: readList(stored.arrivals).filter((arrival) =>
      hasMoves<ProjectArrival>(arrival, ["projectId", "from", "to"]),
    ),
    replacements: readList(stored.replacements).filter((replacement) =>
      hasMoves<Replacement>(replacement, ["from", "to"]),
    ),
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

function hasMoves<Value extends { staging: string; moves: Move[] }>(
  value: unknown,
  fields: (keyof Value["moves"][number] & string)[],
): value is Value {
  return (
    hasTexts<Value>(value, ["staging"]) &&
    // The folder will be removed with all that it holds.
    /^\.orvanta-.+\.tmp$/.test(path.basename(value.staging)) &&
    Array.isArray(value.moves) &&
    value.moves.every((move) => hasTexts<Value["moves"][number]>(move, fields))
  );
}

function hasTexts<Value>(value: unknown, fields: (keyof Value & string)[]): value is Value {
  return isRecord(value) && fields.every((field) => typeof value[field] === "string");
}

function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
