/** What is remembered of the projects that were taken off the list: all that is stored of them stays. */
import { isRecord, readRawString } from "@orvanta/shared/json";

export interface RemovedProject {
  id: string;
  packageId: string | null;
  name: string;
  folderPath: string;
  folderKey?: string;
  isDisplaced?: true;
  valuesFolder?: string;
}

export function readRemovedProjects(stored: unknown): RemovedProject[] {
  return (Array.isArray(stored) ? stored : []).flatMap((value) => readRemovedProject(value) ?? []);
}

/** Nothing for a record that lacks what it takes to find the project again. */
export function readRemovedProject(value: unknown): RemovedProject | undefined {
  if (!isRecord(value)) return undefined;
  const { id, packageId, name, folderPath } = value;
  if (typeof id !== "string" || typeof name !== "string" || typeof folderPath !== "string") {
    return undefined;
  }
  return {
    id,
    packageId: typeof packageId === "string" ? packageId : null,
    name,
    folderPath,
    ...readPlace(value),
  };
}

/** What helps to find a project that has moved, or whose folder another one has taken. */
export function readPlace(
  value: Record<string, unknown>,
): Pick<RemovedProject, "folderKey" | "isDisplaced" | "valuesFolder"> {
  const folderKey = readRawString(value.folderKey);
  const valuesFolder = readRawString(value.valuesFolder);
  return {
    ...(folderKey !== undefined && { folderKey }),
    ...(value.isDisplaced === true && { isDisplaced: true }),
    ...(valuesFolder !== undefined && { valuesFolder }),
  };
}
