/** The one state of the page, and how it is changed. */
export { clearSelectedWorkflowState } from "./clear-selection.ts";
export { WORKSPACE_PANEL_LIMITS } from "./layout.ts";
export { noteDataOwner } from "./data-owner.ts";
export type { ConversationDraft } from "./conversations.ts";
export type * from "./layout.ts";
export { createNewestCheck } from "./newest-check.ts";
export type { DesktopOutput } from "./output.ts";
export type { ProjectActionState } from "./projects.ts";
export {
  dismissError,
  dismissReadingError,
  showError,
  showErrorUntil,
  useDesktopStore,
  type DesktopState,
} from "./state.ts";
