/*
 * Ties the application's board settings to one project, so that whoever holds the returned object
 * can't choose another. Reading passes straight through. Every change is handed to configure as a
 * callback, which gets the database, the project's id and its parameters from there and answers
 * with a new snapshot.
 */
import {
  changeStoredKanbanValues,
  createLocalKanbanConfiguration,
  type KanbanConfigurationChange,
  type KanbanConfigurationSnapshot,
} from "../boards/index.ts";
import type { BoardConfigurations } from "./host-bridge/index.ts";

/** The application's boards. A change is shown to the user at once. */
export interface BoardSettings {
  readConfigurations(projectId: string): Promise<KanbanConfigurationSnapshot>;
  configure(
    projectId: string,
    change: KanbanConfigurationChange,
  ): Promise<KanbanConfigurationSnapshot>;
}

/** What the assistant may do with the board that it works on. */
export function createBoardConfigurations(
  boards: BoardSettings,
  projectId: string,
): BoardConfigurations {
  return {
    loadKanbanConfiguration: () => boards.readConfigurations(projectId),
    async createKanbanConfiguration(given) {
      const created = await boards.configure(projectId, (database, id, params) =>
        createLocalKanbanConfiguration(database, id, params, given),
      );
      // The snapshot has no field for what was just created, so the id is taken from the active
      // configuration. This relies on creation making the new one active.
      const configurationId = created.state.activeConfigurationId;
      if (!configurationId) throw new Error("The created Kanban configuration is not active.");
      return { ...created, configurationId };
    },
    // Without values, undefined is passed on in their place and nothing is converted.
    updateKanbanConfiguration: (configurationId, { name, values }) =>
      boards.configure(projectId, (database, id, params) =>
        database.updateKanbanConfiguration(id, configurationId, {
          name,
          values: values && changeStoredKanbanValues(database, id, configurationId, params, values),
        }),
      ),
    deleteKanbanConfiguration: (configurationId) =>
      boards.configure(projectId, (database, id) =>
        database.deleteKanbanConfiguration(id, configurationId),
      ),
  };
}
