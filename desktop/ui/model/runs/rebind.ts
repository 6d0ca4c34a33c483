/** Moves what the page holds of a project's runs when the project takes a new id. */
import { rebindManagedFileWorkflowId } from "../projects/index.ts";
import { mergeRunRecordsById } from "./run-lists.ts";
import type { LocalRunStorageReports } from "./stored-reports.ts";
import type { LocalRunRecord } from "./types.ts";

/** A run that stands under both ids stays as it is under the new one. */
export function rebindLocalRunRecordsState(
  records: Record<string, LocalRunRecord[]>,
  oldId: string,
  newId: string,
): Record<string, LocalRunRecord[]> {
  if (oldId === newId) return records;
  const { [oldId]: moved = [], ...others } = records;
  if (moved.length === 0) return { ...records };
  const merged = mergeRunRecordsById(
    [...moved, ...(others[newId] ?? [])].map((record) =>
      rebindManagedFileWorkflowId(record, oldId, newId),
    ),
  );
  return { ...others, [newId]: merged };
}

/** Reports that are still being loaded for either id will not be taken in. */
export function clearLocalRunStorageReportsForRebind(
  reports: LocalRunStorageReports,
  oldId: string,
  newId: string,
): LocalRunStorageReports {
  if (oldId === newId) return reports;
  const { [oldId]: _old, [newId]: _new, ...others } = reports;
  return others;
}

export function rebindSelectedRunRecord<Selected extends LocalRunRecord | null | undefined>(
  record: Selected,
  oldId: string,
  newId: string,
): Selected {
  return rebindManagedFileWorkflowId(record, oldId, newId);
}
