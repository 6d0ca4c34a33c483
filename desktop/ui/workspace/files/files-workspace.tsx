import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import { ResizableWorkspacePanel } from "../../kit/panels/index.ts";
import {
  setWorkspacePanelHidden,
  setWorkspacePanelWidth,
  useDesktopStore,
  WORKSPACE_PANEL_LIMITS,
} from "../../store/index.ts";
import { EditorPanel, type EditorHandle } from "./code-editor/index.ts";
import { FilePanel } from "./file-panel/index.ts";
import styles from "./files-workspace.module.css";

export interface FilesWorkspaceProps {
  /** For whoever needs the text that the user is typing. */
  editorRef?: Ref<EditorHandle>;
  isDark: boolean;
}

/** The tree on the desk, the file on its sheet. */
export function FilesWorkspace({ editorRef, isDark }: FilesWorkspaceProps) {
  const { t } = useTranslation("desktop");
  const { width, hidden } = useDesktopStore((state) => state.workspaceLayout.fileList);
  return (
    <div className={styles.workspace}>
      <ResizableWorkspacePanel
        className={styles.list}
        label={t("fileListLabel")}
        hidden={hidden}
        width={width}
        {...WORKSPACE_PANEL_LIMITS.fileList}
        resizeEdge="right"
        onWidthChange={(newWidth) => setWorkspacePanelWidth("fileList", newWidth)}
        onHiddenChange={(isHidden) => setWorkspacePanelHidden("fileList", isHidden)}
      >
        <FilePanel onHide={() => setWorkspacePanelHidden("fileList", true)} />
      </ResizableWorkspacePanel>
      <EditorPanel ref={editorRef} isDark={isDark} />
    </div>
  );
}
