/** How wide the panels of the workspace are, and which are hidden. Both outlive the page. */
import { storeText } from "@orvanta/shared/browser-storage";
import {
  clampWidth,
  WORKSPACE_LAYOUT_STORAGE_KEY,
  type PanelLayout,
  type WorkspacePanel,
} from "../record/layout.ts";
import { useDesktopStore } from "../record/index.ts";

export function setWorkspacePanelWidth(panel: WorkspacePanel, width: number): void {
  changePanel(panel, { width: clampWidth(panel, width) });
}

/**
 * Only the flag changes; a panel that is shown again has the width it had before.
 */
export function setWorkspacePanelHidden(panel: WorkspacePanel, hidden: boolean): void {
  changePanel(panel, { hidden });
}

/**
 * Takes the width as given, so callers clamp it first. The other panels are carried over, because
 * the layout of all panels is stored as one text under one key.
 */
function changePanel(panel: WorkspacePanel, change: Partial<PanelLayout>): void {
  const { workspaceLayout } = useDesktopStore.getState();
  const changed = { ...workspaceLayout, [panel]: { ...workspaceLayout[panel], ...change } };
  useDesktopStore.setState({ workspaceLayout: changed });
  storeText(WORKSPACE_LAYOUT_STORAGE_KEY, JSON.stringify(changed));
}
