/** What the window shows, and how it gets from one place to another. */
export { flushEditorToStore } from "./drafts.ts";
export {
  focusEntryRef,
  followOpenProject,
  handleRouteChange,
  leaveOpening,
  resolveProjectOpeningCloseFocus,
  restoreAddress,
  showHomeRoute,
  tellListsLoaded,
} from "./enter-route.ts";
export { useFrame, type FrameView } from "./frame-state.ts";
export {
  navigateBack,
  navigateBackFromSettings,
  navigateToFolder,
  navigateToRun,
  navigateToWorkspace,
  openInvitationDialog,
  openLoginDialog,
  openNewProjectDialog,
  openSettings,
} from "./navigate.ts";
export { selectWorkspaceView } from "./select-view.ts";
export { settleUnsavedWork, watchUnsavedWork } from "./unsaved-work.ts";
