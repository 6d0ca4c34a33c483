/*
 * Connects the calls of the page to `HostBoards`: opening and releasing a preview, carrying out
 * what a board asks for, and changing configurations. Each configuration call hands
 * `boards.configure` a function, which gets the database, the project's id and the manifest's
 * parameters and returns the new state.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import {
  changeStoredKanbanValues,
  createLocalKanbanConfiguration,
  type KanbanConfigurationChange,
} from "./configurations.ts";
import type { HostBoards } from "./host-boards.ts";
import type { BoardOperations } from "./operations.ts";

export function createBoardHandlers({
  boards,
}: {
  boards: HostBoards;
}): RoomHandlers<BoardOperations> {
  // `boards.configure` answers with more than the state; the page gets the state alone.
  const configure = async (projectId: string, change: KanbanConfigurationChange) =>
    (await boards.configure(projectId, change)).state;

  return {
    openKanban: (projectId) => boards.open(projectId),
    async releaseKanbanPreview(sessionId) {
      await boards.release(sessionId);
      return { released: true };
    },
    invokeKanbanBridge: (sessionId, nonce, call) => boards.carryOut(sessionId, nonce, call),
    // Fits as a change without a wrapper. Its fourth argument stays unset, so the new
    // configuration gets the next free name and the default values.
    createKanbanConfiguration: (projectId) => configure(projectId, createLocalKanbanConfiguration),
    duplicateKanbanConfiguration: (projectId, configurationId) =>
      configure(projectId, (database, id) =>
        database.duplicateKanbanConfiguration(id, configurationId),
      ),
    renameKanbanConfiguration: (projectId, configurationId, name) =>
      configure(projectId, (database, id) =>
        database.renameKanbanConfiguration(id, configurationId, name),
      ),
    // `values` may name just some parameters: they are laid over the stored ones, so what they
    // leave out keeps its value.
    saveKanbanConfiguration: (projectId, configurationId, values) =>
      configure(projectId, (database, id, params) =>
        database.saveKanbanConfigurationValues(
          id,
          configurationId,
          changeStoredKanbanValues(database, id, configurationId, params, values),
        ),
      ),
    selectKanbanConfiguration: (projectId, configurationId) =>
      configure(projectId, (database, id) =>
        database.selectKanbanConfiguration(id, configurationId),
      ),
    deleteKanbanConfiguration: (projectId, configurationId) =>
      configure(projectId, (database, id) =>
        database.deleteKanbanConfiguration(id, configurationId),
      ),
  };
}
