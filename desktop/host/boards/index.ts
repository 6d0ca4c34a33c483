/** Boards on this machine: their pages, what those may ask for, and the values that they are shown with. */
export { carryOutKanbanCallOn } from "./board-calls.ts";
export {
  changeStoredKanbanValues,
  createLocalKanbanConfiguration,
  ensureLocalKanbanConfigurationState,
  readKanbanManifest,
  type KanbanConfigurationChange,
  type KanbanConfigurationSnapshot,
} from "./configurations.ts";
export { createBoardHandlers } from "./handlers.ts";
export { HostBoards } from "./host-boards.ts";
export type * from "./operations.ts";
export { KANBAN_PREVIEW_PROTOCOL, KanbanPreviewManager } from "./previews.ts";
export { KanbanKvRevisionWatcher } from "./revision-watcher.ts";
