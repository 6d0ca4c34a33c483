/** What the status bar says, in the current language. */
import { i18n, type MessageKey } from "@orvanta/shared/i18n";
import { isConversationStructureEnabled } from "../../model/projects/index.ts";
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
  | "structure"
  | "dirtyFilePaths"
>;

const t = (key: MessageKey<"desktop">, values?: { count: number }) =>
  i18n.t(key, { ns: "desktop", ...values });

export function formatConnectionLabel({
  serverUrl,
  status,
}: Pick<DesktopState["connection"], "serverUrl" | "status">): string {
  if (!serverUrl.trim()) return t("serverNotBound");
  if (status === "connected") return t("serverConnected");
  return t(status === "error" ? "serverNotConnected" : "serverIdle");
}

/** Where the user is. A folder counts as a place on this machine, like every screen without a project. */
export function formatWorkspaceScopeLabel(state: StatusFields, view: FrameView): string {
  if (!isInProject(state, view)) return t(view === "settings" ? "settings" : "localProject");
  const { workflows, selectedWorkflow, structure } = state;
  const project = workflows.find(({ id }) => id === selectedWorkflow);
  const isConversation = isConversationStructureEnabled(structure);
  if (project?.server && !project.local) {
    return t(isConversation ? "serverConversation" : "serverWorkflow");
  }
  return t(isConversation ? "conversationProject" : "localProject");
}

/** What is being done to the open project or to the lists; none when all is quiet. */
export function formatBusyLabel(state: StatusFields, view: FrameView): string | undefined {
  const action = state.projectAction?.action;
  switch (action) {
    case "save":
      return t("projectActionSaving");
    case "refresh":
      return t("projectActionRefreshing");
    case "publish":
      return t("projectActionPublishing");
    case "pull-code":
      return t("projectActionPullingCode");
  }
  if (!state.loading && !state.structureLoading) return undefined;
  return t(isInProject(state, view) ? "loadingProjectFiles" : "loadingProject");
}

export function formatStatus(state: StatusFields, view: FrameView): string {
  const parts = [formatWorkspaceScopeLabel(state, view)];
  if (isInProject(state, view)) parts.push(formatDirtyFilesLabel(state.dirtyFilePaths.length));
  return [...parts, formatConnectionLabel(state.connection)].join(" · ");
}

function formatDirtyFilesLabel(count: number): string {
  return count > 0 ? t("dirtyFilesCount", { count }) : t("changesSaved");
}

function isInProject({ selectedWorkflow }: StatusFields, view: FrameView): boolean {
  return view === "workspace" && selectedWorkflow !== "";
}
