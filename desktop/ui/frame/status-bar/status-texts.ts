/** What the status bar says, in the current language. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isConversationOpen } from "../../model/projects/index.ts";
import { formatRunStatusLabel } from "../../model/runs/index.ts";
import type { DesktopState } from "../../store/index.ts";
import type { FrameView } from "../navigation/index.ts";

/** What of the page's state the status bar tells. */
export type StatusFields = Pick<
  DesktopState,
  | "connection"
  | "projectAction"
  | "loading"
  | "structureLoading"
  | "workflows"
  | "selectedWorkflow"
  | "selectedProjectSource"
  | "structure"
  | "dirtyFilePaths"
>;

export function formatConnectionLabel({
  serverUrl,
  status,
}: Pick<DesktopState["connection"], "serverUrl" | "status">): string {
  if (!serverUrl.trim()) return translateDesktop("serverNotBound");
  if (status === "connected") return translateDesktop("serverConnected");
  return translateDesktop(status === "error" ? "serverNotConnected" : "serverIdle");
}

/** Where the user is. A folder counts as a place on this machine, like every screen without a project. */
function formatWorkspaceScopeLabel(state: StatusFields, view: FrameView): string {
  if (!isInProject(state, view)) {
    return translateDesktop(view === "settings" ? "settings" : "localProject");
  }
  const isConversation = isConversationOpen(state);
  if (state.selectedProjectSource === "server") {
    return translateDesktop(isConversation ? "serverConversation" : "serverWorkflow");
  }
  return translateDesktop(isConversation ? "conversationProject" : "localProject");
}

/** What is being done to the open project or to the lists; none when all is quiet. */
export function formatBusyLabel(state: StatusFields, view: FrameView): string | undefined {
  const action = state.projectAction?.action;
  switch (action) {
    case "save":
      return translateDesktop("projectActionSaving");
    case "refresh":
      return translateDesktop("projectActionRefreshing");
    case "publish":
      return translateDesktop("projectActionPublishing");
    case "pull-code":
      return translateDesktop("projectActionPullingCode");
    case "run":
      return formatRunStatusLabel("running");
  }
  if (!state.loading && !state.structureLoading) return undefined;
  return translateDesktop(isInProject(state, view) ? "loadingProjectFiles" : "loadingProject");
}

/** `hasDraft` tells that the view in sight holds a text that nobody has saved, such as a document. */
export function formatStatus(state: StatusFields, view: FrameView, hasDraft: boolean): string {
  const parts = [formatWorkspaceScopeLabel(state, view)];
  if (view === "workspace") {
    parts.push(formatDirtyFilesLabel(state.dirtyFilePaths.length, hasDraft));
  }
  return [...parts, formatConnectionLabel(state.connection)].join(" · ");
}

function formatDirtyFilesLabel(count: number, hasDraft: boolean): string {
  if (count > 0) return translateDesktop("dirtyFilesCount", { count });
  return translateDesktop(hasDraft ? "unsaved" : "changesSaved");
}

function isInProject({ selectedWorkflow }: StatusFields, view: FrameView): boolean {
  return view === "workspace" && selectedWorkflow !== "";
}
