/**
 * Changes that take more than one write. The registry knows of them from before their first step until
 * after their last, so that the next start can finish what a killed process has left half done.
 */
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";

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

interface ProjectMove {
  projectId: string;
  from: string;
  to: string;
}

export interface UnfinishedChanges {
  idChanges: ProjectIdChange[];
  arrivals: ProjectArrival[];
}

export function readUnfinishedChanges(stored: Record<string, unknown>): UnfinishedChanges {
  return {
    idChanges: readList(stored.idChanges).filter((change) =>
      hasTexts<ProjectIdChange>(change, ["previousId", "projectId", "previousName"]),
    ),
    arrivals: readList(stored.arrivals).filter(isProjectArrival),
  };
}

/** Only what there is: usually nothing. */
export function serializeUnfinishedChanges({
  idChanges,
  arrivals,
}: UnfinishedChanges): Partial<UnfinishedChanges> {
  return {
    ...(idChanges.length > 0 && { idChanges }),
    ...(arrivals.length > 0 && { arrivals }),
  };
}

function isProjectArrival(value: unknown): value is ProjectArrival {
  return (
    hasTexts<ProjectArrival>(value, ["staging"]) &&
    // The folder will be removed with all that it holds.
    /^\.orvanta-.+\.tmp$/.test(path.basename(value.staging)) &&
    Array.isArray(value.moves) &&
    value.moves.every((move) => hasTexts<ProjectMove>(move, ["projectId", "from", "to"]))
  );
}

function hasTexts<Value>(value: unknown, fields: (keyof Value & string)[]): value is Value {
  return isRecord(value) && fields.every((field) => typeof value[field] === "string");
}

function readList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
