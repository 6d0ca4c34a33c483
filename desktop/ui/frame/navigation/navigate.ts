/** The ways in which a user asks for another place. */
import type { ProjectSource } from "../../model/projects/index.ts";
import type { SettingsSectionId } from "../../settings/index.ts";
import {
  parseDesktopRoute,
  pushDesktopRoute,
  type DesktopRoute,
  type WorkspaceRoute,
} from "../routes/index.ts";
import { handleRouteChange } from "./enter-route.ts";
import { useFrame } from "./frame-state.ts";
import { readOpenRoute } from "./open-route.ts";

/** The address may name the place already, though the window shows another one. */
function navigateTo(route: DesktopRoute): void {
  if (!pushDesktopRoute(route)) void handleRouteChange(parseDesktopRoute());
}

export function navigateToWorkspace(projectId: string, source: ProjectSource): void {
  navigateTo({ view: "workspace", projectId, source });
}

/** To a run, and to the conversation that it belongs to. */
export function navigateToRun(route: Omit<WorkspaceRoute, "view">): void {
  navigateTo({ view: "workspace", ...route });
}

export function navigateToFolder(folderId: string): void {
  navigateTo({ view: "folder", folderId });
}

export function navigateBack(): void {
  pushDesktopRoute({ view: "home" });
}

export function openSettings(section: SettingsSectionId = "profile"): void {
  useFrame.setState({ settingsSection: section });
  pushDesktopRoute({ view: "settings" });
}

/** Leads to where the settings were opened. */
export function navigateBackFromSettings(): void {
  const isFromWorkspace = useFrame.getState().settingsReturnView === "workspace";
  pushDesktopRoute((isFromWorkspace && readOpenRoute()) || { view: "home" });
}

export function openLoginDialog(): void {
  useFrame.setState({ isLoginOpen: true });
}

export function openInvitationDialog(): void {
  useFrame.setState({ isInvitationOpen: true });
}

export function openNewProjectDialog(): void {
  useFrame.setState({ isNewProjectOpen: true });
}
