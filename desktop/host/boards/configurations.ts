import { readFile } from "node:fs/promises";
import path from "node:path";
import {
  areKanbanValuesEqual,
  createDefaultKanbanValues,
  KANBAN_MANIFEST_FILE,
  parseKanbanManifestText,
  sanitizeKanbanValues,
  type KanbanManifest,
  type KanbanValues,
} from "@orvanta/shared/kanban-project";
import { findCurrentProject, type LocalProjectSummary } from "../local-projects/index.ts";
import type {
  FileSafeDesktopStore,
  KanbanConfiguration,
  KanbanConfigurationState,
  LocalDesktopStore,
} from "../store/index.ts";

export interface KanbanConfigurationSnapshot {
  /** Absent where the board has no `kanban.json`. */
  manifest?: KanbanManifest;
  state: KanbanConfigurationState;
}

/** Writes to the database, which answers the new state. */
export type KanbanConfigurationChange = (
  database: LocalDesktopStore,
  projectId: string,
  params: KanbanManifest["params"],
) => KanbanConfigurationState;

/** Nothing for a board without parameters of its own. */
export async function readLocalKanbanManifest(
  projectId: string,
): Promise<KanbanManifest | undefined> {
  return readKanbanManifest(await findCurrentProject(projectId));
}

export async function readKanbanManifest({
  name,
  projectType,
  folderPath,
}: Pick<LocalProjectSummary, "name" | "projectType" | "folderPath">): Promise<
  KanbanManifest | undefined
> {
  if (projectType !== "kanban") throw new Error(`Project "${name}" is not a Kanban project.`);
  const text = await readFile(path.join(folderPath, KANBAN_MANIFEST_FILE), "utf8").catch(
    (error: NodeJS.ErrnoException) => {
      if (error.code === "ENOENT") return undefined;
      throw error;
    },
  );
  return text === undefined ? undefined : parseKanbanManifestText(text);
}

/** What a board is configured with, after its `kanban.json` may have changed. Writes only what differs. */
export async function ensureLocalKanbanConfigurationState(
  store: FileSafeDesktopStore,
  projectId: string,
  manifest: KanbanManifest | undefined,
  inWriteTurn: <T>(write: (database: LocalDesktopStore) => T) => Promise<T>,
): Promise<KanbanConfigurationState> {
  const params = manifest?.params ?? [];
  if (params.length === 0) return { configurations: [] };
  const isInLine = ({ values }: KanbanConfiguration) =>
    areKanbanValuesEqual(changeValues(params, values), values);

  const state = store.readKanbanConfigurations(projectId);
  if (state.configurations.length > 0 && state.configurations.every(isInLine)) {
    return leaveOutUndeclaredValues(state, params);
  }
  return inWriteTurn((database) => {
    // The user may have changed some while others were written.
    const { configurations } = database.ensureKanbanConfigurations(
      projectId,
      createDefaultKanbanValues(params),
    );
    for (const { id, values } of configurations.filter(
      (configuration) => !isInLine(configuration),
    )) {
      database.updateKanbanConfiguration(projectId, id, { values: changeValues(params, values) });
    }
    return leaveOutUndeclaredValues(database.readKanbanConfigurations(projectId), params);
  });
}

/** What is to be stored of a configuration after a change of some of its values. */
export function changeStoredKanbanValues(
  database: LocalDesktopStore,
  projectId: string,
  configurationId: string,
  params: KanbanManifest["params"],
  changes: KanbanValues,
): KanbanValues {
  const { configurations } = database.readKanbanConfigurations(projectId);
  const stored = configurations.find(({ id }) => id === configurationId);
  return changeValues(params, stored?.values, changes);
}

/** Keeps what `kanban.json` doesn't declare: it may do so again, after another branch or a second thought. */
function changeValues(
  params: KanbanManifest["params"],
  stored: KanbanValues = {},
  changes: KanbanValues = {},
): KanbanValues {
  return { ...stored, ...sanitizeKanbanValues(params, { ...stored, ...changes }) };
}

/** The state as it is told to whoever shows the board or changes it. */
export function leaveOutUndeclaredValues(
  { configurations, ...state }: KanbanConfigurationState,
  params: KanbanManifest["params"] = [],
): KanbanConfigurationState {
  const tell = (configuration: KanbanConfiguration) => ({
    ...configuration,
    values: sanitizeKanbanValues(params, configuration.values),
  });
  return { ...state, configurations: configurations.map(tell) };
}

/** Under the next free name when none is given. Parameters without a value get their default. */
export function createLocalKanbanConfiguration(
  database: LocalDesktopStore,
  projectId: string,
  params: KanbanManifest["params"],
  { name, values = {} }: { name?: string; values?: KanbanValues } = {},
): KanbanConfigurationState {
  const { configurations } = database.readKanbanConfigurations(projectId);
  const names = configurations.map((configuration) => configuration.name);
  return database.createKanbanConfiguration(
    projectId,
    name ?? createNextKanbanConfigurationName(names),
    sanitizeKanbanValues(params, values),
  );
}

/** A stored name that the user can change; it is not translated. */
function createNextKanbanConfigurationName(existingNames: readonly string[]): string {
  const taken = new Set(existingNames);
  for (let number = 1; number < 10_000; number += 1) {
    if (!taken.has(`配置 ${number}`)) return `配置 ${number}`;
  }
  return `配置 ${Date.now()}`;
}
