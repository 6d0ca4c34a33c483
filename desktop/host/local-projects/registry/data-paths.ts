import { hash } from "node:crypto";
import path from "node:path";
import type { LocalProjectSummary } from "../types.ts";

const KV_FOLDER = "workflow-kv";
const PERSISTENT_VALUE_FOLDER = "workflow-persistent-values";

/** Of all projects, in the user-data directory. */
export const DATA_FOLDERS: readonly string[] = [KV_FOLDER, PERSISTENT_VALUE_FOLDER];

/** Where the runs of a project keep their data. */
interface LocalProjectDataPaths {
  kvStoreDir: string;
  persistentValueStoreDir: string;
  persistentValueWorkflowName: string;
}

/**
 * Data follows the project's folder, so that it stays when the project's id changes; a copy starts
 * with none. The data of a built-in project has a name of its own instead.
 */
export function resolveLocalProjectDataPaths(
  userDataDir: string,
  folderPath: string,
  dataNamespace?: string,
): LocalProjectDataPaths {
  const segment =
    dataNamespace === undefined
      ? createLocalProjectDataSegment(folderPath)
      : createStableDataNamespaceSegment(dataNamespace);
  return {
    kvStoreDir: path.join(userDataDir, KV_FOLDER, segment),
    persistentValueStoreDir: path.join(userDataDir, PERSISTENT_VALUE_FOLDER, segment),
    persistentValueWorkflowName: segment,
  };
}

/** The same for a project on record: what it has stored stays where it is when the project moves. */
export function locateProjectData(
  userDataDir: string,
  project: Pick<LocalProjectSummary, "folderPath" | "valuesFolder" | "dataNamespace">,
): LocalProjectDataPaths {
  return resolveLocalProjectDataPaths(userDataDir, getValuesFolder(project), project.dataNamespace);
}

export function getValuesFolder({
  folderPath,
  valuesFolder = folderPath,
}: Pick<LocalProjectSummary, "folderPath" | "valuesFolder">): string {
  return valuesFolder;
}

function createStableDataNamespaceSegment(value: string): string {
  const namespace = value.trim();
  if (!/^[a-zA-Z0-9._-]+$/.test(namespace)) {
    throw new Error(`Invalid local project data namespace "${value}".`);
  }
  return `namespace-${namespace}`;
}

function createLocalProjectDataSegment(folderPath: string): string {
  const folder = path.resolve(folderPath);
  const name = path.basename(folder).replace(/[^A-Za-z0-9._-]/g, "_") || "project";
  return `${name}-${hash("sha256", folder)}`;
}
