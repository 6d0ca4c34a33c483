/*
 * Lays out the files view: a resizable panel with the file tree on the left and the editor beside
 * it. Width and visibility of the panel live in the store, so changes go there through the setters
 * and come back as props.
 */
import { useTranslation } from "react-i18next";
import { ResizableWorkspacePanel, useHiddenInNarrowWindow } from "../../kit/panels/index.ts";
import {
  setWorkspacePanelHidden,
  setWorkspacePanelWidth,
  useDesktopStore,
  WORKSPACE_PANEL_LIMITS,
} from "../../store/index.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { EditorPanel } from "./code-editor/index.ts";
import { FilePanel } from "./file-panel/index.ts";
import styles from "./files-workspace.module.css";

/** The tree on the desk, the file on its sheet. */
export function FilesWorkspace({ isDark }: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const { width, hidden } = useDesktopStore((state) => state.workspaceLayout.fileList);
  // The panel and the hide button inside it share this one onHiddenChange. A button that wrote to
  // the store directly would bypass whatever the hook does in a narrow window.
  const visibility = useHiddenInNarrowWindow({
    hidden,
    onHiddenChange: (isHidden) => setWorkspacePanelHidden("fileList", isHidden),
  });
  return (
    <div className={styles.workspace}>
      <ResizableWorkspacePanel
        className={styles.list}
        label={t("fileListLabel")}
        {...visibility}
        width={width}
        {...WORKSPACE_PANEL_LIMITS.fileList}
        resizeEdge="right"
        onWidthChange={(newWidth) => setWorkspacePanelWidth("fileList", newWidth)}
      >
        <FilePanel onHide={() => visibility.onHiddenChange(true)} />
      </ResizableWorkspacePanel>
      <EditorPanel isDark={isDark} />
    </div>
  );
}
