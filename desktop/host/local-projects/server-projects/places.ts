/** Where projects that come from a server are put. */
import { lstatSync } from "node:fs";
import { mkdir, realpath } from "node:fs/promises";
import path from "node:path";
import { assertSafeWorkflowId } from "@orvanta/shared/workflow-ids";
import { getDefaultProjectParent } from "../state.ts";
import { explainFailure } from "./group-errors.ts";

export function readDirectoryName(directoryName: string): string {
  return explainFailure(
    "projectGroupTargetDirectoryInvalid",
    () => assertSafeWorkflowId(directoryName, "workflow directory name"),
    { directoryName },
  );
}

/** The directory that the user chose, or the usual one. It is made when it is missing. */
export async function resolveLocalProjectParentDir(preferred = ""): Promise<string> {
  const chosen = preferred.trim();
  const parent = chosen === "" ? getDefaultProjectParent() : path.resolve(chosen);
  await mkdir(parent, { recursive: true });
  return realpath(parent);
}

/** A folder of the wanted name, or of one like it where something has that name already. */
export function resolveUniqueProjectFolder(parent: string, name: string): string {
  const folder = path.join(parent, name);
  const isTaken = lstatSync(folder, { throwIfNoEntry: false }) !== undefined;
  return isTaken ? `${folder}-${Date.now().toString(36)}` : folder;
}
