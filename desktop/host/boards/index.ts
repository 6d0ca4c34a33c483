/** Boards on this machine: their pages, what those may ask for, and the values that they are shown with. */
export { carryOutKanbanCall, carryOutKanbanCallOn } from "./board-calls.ts";
export {
  createLocalKanbanConfiguration,
  ensureLocalKanbanConfigurationState,
  readKanbanManifest,
  readLocalKanbanManifest,
  type KanbanConfigurationChange,
  type KanbanConfigurationSnapshot,
} from "./configurations.ts";
export type * from "./operations.ts";
export { KANBAN_PREVIEW_PROTOCOL, KanbanPreviewManager } from "./previews.ts";
export { KanbanKvRevisionWatcher } from "./revision-watcher.ts";
