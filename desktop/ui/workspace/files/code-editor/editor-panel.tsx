/*
 * Shows the selected file in the code editor, or a message in its place. The choice depends on
 * whether the store holds the file as loaded: if so, the editor is opened with its name, size and
 * state, and if not, the listed entry tells why. For a project's file whose preview is unknown,
 * the message view also asks for the files, and once they arrive in the store the panel switches
 * to the editor by itself.
 */
import { FileText, TriangleAlert } from "lucide-react";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { readTabReleaseHint } from "../../../kit/focus/index.ts";
import { LateView } from "../../../kit/late-view/index.ts";
import { PanelHeader, Sheet } from "../../../kit/sheets/index.ts";
import { Badge, EmptyState, LoadingState } from "../../../kit/states/index.ts";
import { readOpenProjectKey, updateProjectFiles, useDesktopStore } from "../../../store/index.ts";
import { UnsavedMark } from "../unsaved-mark.tsx";
import styles from "./editor-panel.module.css";
import { getLanguage } from "./language.ts";
import { LateCodeEditor } from "./late-code-editor.ts";

interface EditorPanelProps {
  isDark: boolean;
}

/** The file that is selected, or why it can't be shown. */
export function EditorPanel(props: EditorPanelProps) {
  // Goes by the loaded files, not by the listed entries: a file can be in the list without its
  // text.
  const isLoaded = useDesktopStore(({ files, selectedFilePath }) =>
    files.some(({ path }) => path === selectedFilePath),
  );
  return isLoaded ? <OpenFile {...props} /> : <NoFile />;
}

function OpenFile({ isDark }: EditorPanelProps) {
  const { t } = useTranslation("desktop");
  const path = useDesktopStore((state) => state.selectedFilePath);
  // Selects the number rather than the file object, so a new object of the same size causes no
  // render here.
  const size = useDesktopStore(({ files }) => files.find((file) => file.path === path)?.size ?? 0);
  const isDirty = useDesktopStore((state) => state.dirtyFilePaths.includes(path));
  // What can't be saved can't be typed either: the user could never leave it.
  const isReadOnly = useDesktopStore(
    ({ selectedProjectSource, selectedWorkflow, localProjects }) =>
      selectedProjectSource === "server" ||
      localProjects.some(
        ({ id, capabilities }) => id === selectedWorkflow && !capabilities.editSource,
      ),
  );
  // Another project may have a file of the same name; its text has a history of its own.
  const owner = useDesktopStore(readOpenProjectKey);
  const directories = path.split("/").filter(Boolean);
  // Takes the name off the array, so what is left are the folders alone: "src/lib/a.ts" gives
  // "a.ts" and then "src / lib /". A file at the top leaves none and shows the text for the root.
  const name = directories.pop() ?? path;
  const language = getLanguage(path);

  // Read-only wins over dirty in the state. The editor's key holds both project and path, because
  // the editor opens its text anew only for another path or when it is mounted again.
  return (
    <Sheet
      aria-label={t("codeEditorWithPath", { path })}
      data-state={isReadOnly ? "read-only" : isDirty ? "dirty" : "ready"}
    >
      <PanelHeader
        leading={isDirty && <UnsavedMark label={t("unsaved")} />}
        title={name}
        detail={
          <span className={styles.directories} aria-label={t("filePathAria")} role="group">
            {directories.length > 0
              ? directories.map((directory) => `${directory} /`).join(" ")
              : t("rootDirectory")}
          </span>
        }
        keyHint={isReadOnly ? undefined : readTabReleaseHint()}
        actions={
          <>
            {isReadOnly && <Badge>{t("readOnlyPreview")}</Badge>}
            <span className={styles.facts}>
              {language} · {formatFileSize(size)}
            </span>
          </>
        }
      />
      <LateView label={name}>
        <LateCodeEditor
          key={`${owner}/${path}`}
          path={path}
          language={language}
          isReadOnly={isReadOnly}
          isDark={isDark}
        />
      </LateView>
    </Sheet>
  );
}

function NoFile() {
  const { t } = useTranslation("desktop");
  const path = useDesktopStore((state) => state.selectedFilePath);
  // Undefined when the path isn't in the list, such as when nothing is selected.
  const preview = useDesktopStore(
    ({ fileEntries }) => fileEntries.find((entry) => entry.path === path)?.preview,
  );
  const isProject = useDesktopStore((state) => state.selectedWorkflow !== "");
  useEffect(() => {
    // Of much data, a project's list comes without the texts. A folder's files are read when they are chosen.
    if (isProject && preview === "unknown") void updateProjectFiles();
  }, [isProject, path, preview]);
  const hasFiles = useDesktopStore((state) => state.fileEntries.length > 0);
  // Counts only while the list is still empty, so loading again with entries in sight doesn't
  // replace the hint.
  const isLoading = useDesktopStore(
    ({ loading, selectedWorkflow, selectedWorkspaceFolderId, fileEntries }) =>
      loading && Boolean(selectedWorkflow || selectedWorkspaceFolderId) && fileEntries.length === 0,
  );

  // The order matters: a file that can't be shown keeps its reason even during loading, and the
  // hint to select something comes only when neither a reason nor a wait applies.
  function describe() {
    if (preview === "binary" || preview === "too_large") {
      const reason = preview === "binary" ? "binaryFileUnavailable" : "fileTooLargeUnavailable";
      return <EmptyState icon={<TriangleAlert />} title={path} description={t(reason)} />;
    }
    if (preview === "unknown" || isLoading) return <LoadingState title={t("loadingFile")} />;
    const hint = hasFiles ? "selectFileFromLeft" : "selectProjectLoadFile";
    return <EmptyState icon={<FileText />} title={t(hint)} />;
  }
  return <Sheet className={styles.empty}>{describe()}</Sheet>;
}

function formatFileSize(size: number): string {
  // 1023 gives "1023 B", 1024 gives "1.0 KB" and 1536 gives "1.5 KB". KB is the largest unit, so
  // 1048576 reads "1024.0 KB".
  return size < 1024 ? `${size} B` : `${(size / 1024).toFixed(1)} KB`;
}
