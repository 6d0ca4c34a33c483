/*
 * Shows the assistant's workspace in a resizable panel while the panel state holds a context. The
 * width makes a round trip: it is read from the store's layout, and dragging the edge writes it
 * back there.
 */
import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateView } from "../../kit/late-view/index.ts";
import { ResizableWorkspacePanel } from "../../kit/panels/index.ts";
import {
  setWorkspacePanelWidth,
  useDesktopStore,
  WORKSPACE_PANEL_LIMITS,
} from "../../store/index.ts";
import styles from "./assistant-panel.module.css";
import { useAssistantPanel } from "./panel-state.ts";

/**
 * React's lazy expects a module with a default export, so the named one is wrapped. The import
 * starts when the component is first rendered, not when this module loads.
 */
const DeveloperAssistantWorkspace = lazy(async () => ({
  default: (await import("../../workspace/assistant/index.ts")).DeveloperAssistantWorkspace,
}));

/** Stands between the rail and the view in sight; nothing while the assistant isn't open. */
export function DeveloperAssistantPanel() {
  const { t } = useTranslation("desktop");
  const context = useAssistantPanel((state) => state.shown);
  const width = useDesktopStore((state) => state.workspaceLayout.developerAssistant.width);
  // Without a context nothing below is rendered, so the workspace's code isn't fetched for the
  // panel until it is first opened.
  if (!context) return undefined;
  const label = t("developerAssistantLabel");
  return (
    <ResizableWorkspacePanel
      className={styles.panel}
      label={label}
      width={width}
      {...WORKSPACE_PANEL_LIMITS.developerAssistant}
      resizeEdge="right"
      onWidthChange={(next) => setWorkspacePanelWidth("developerAssistant", next)}
    >
      <aside id="workspace-developer-assistant-panel" aria-label={label} className={styles.content}>
        <LateView label={label}>
          <DeveloperAssistantWorkspace context={context} />
        </LateView>
      </aside>
    </ResizableWorkspacePanel>
  );
}
