/*
 * Shows the files of the current selection as a tree with a search field above it. The store's
 * flat list is built into a tree, the search filters that tree, and the count of what is left
 * decides between the tree and a note that nothing matches. Search text and tree state are held by
 * the panel, so they outlast a change between these views.
 */
import { FolderOpen, PanelLeftClose, SearchX } from "lucide-react";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, SearchField } from "../../../kit/controls/index.ts";
import { EmptyState, Skeleton } from "../../../kit/states/index.ts";
import { useDesktopStore } from "../../../store/index.ts";
import { ConfigurationWarning } from "./configuration-warning.tsx";
import styles from "./file-panel.module.css";
import { buildFileTree, countFiles, filterFileTree } from "./file-tree.ts";
import { useFileTreeState } from "./file-tree-state.ts";
import { FileTree } from "./file-tree-view.tsx";

interface FilePanelProps {
  /**
   * Without it, the header has no button for hiding the panel.
   */
  onHide?(): void;
}

/** The files of the open project or folder, and what a search leaves of them. */
export function FilePanel({ onHide }: FilePanelProps) {
  const { t } = useTranslation("desktop");
  const files = useDesktopStore((state) => state.fileEntries);
  // Loading counts only while there are no files yet. A list that is already there stays visible
  // while it is loaded anew.
  const isLoading = useDesktopStore((state) => state.loading) && files.length === 0;
  const hasSelection = useDesktopStore(({ selectedWorkflow, selectedWorkspaceFolderId }) =>
    Boolean(selectedWorkflow || selectedWorkspaceFolderId),
  );
  const [searchText, setSearchText] = useState("");
  // Blanks alone count as no search.
  const search = searchText.trim();
  // Kept apart from the filtering, so that typing in the search field doesn't build the whole tree
  // again.
  const tree = useMemo(() => buildFileTree(files), [files]);
  const matches = useMemo(() => filterFileTree(tree, search), [tree, search]);
  // With 12 files of which a search leaves 3, the header shows "3/12".
  const matchCount = useMemo(() => countFiles(matches), [matches]);
  const treeState = useFileTreeState();

  // The order matters: an empty project also has no matches, so it must be told apart before the
  // search is blamed.
  function describe() {
    // With nothing selected there is no file to wait for, and the note about missing files is
    // shown instead.
    if (isLoading && hasSelection) {
      return (
        <div className={styles.loading}>
          <p role="status">{t("loadingFile")}</p>
          <Skeleton rows={5} />
        </div>
      );
    }
    if (files.length === 0) {
      return (
        <EmptyState
          isNote
          icon={<FolderOpen />}
          title={t("noFilesTitle")}
          description={t("noFilesDesktopAppDescription")}
        />
      );
    }
    if (matchCount === 0) {
      return (
        <EmptyState
          isNote
          icon={<SearchX />}
          title={t("noMatchingFilesTitle")}
          description={t("noMatchingFilesDescription")}
        />
      );
    }
    return <FileTree nodes={matches} state={treeState} isSearching={search !== ""} />;
  }

  return (
    <aside className={styles.panel} aria-label={t("fileListLabel")} aria-busy={isLoading}>
      <header className={styles.header}>
        <h2>{t("files")}</h2>
        {files.length > 0 && (
          <span className={styles.count}>
            {matchCount}/{files.length}
          </span>
        )}
        {onHide && (
          <DesktopIconButton size="sm" title={t("hideFileList")} onClick={onHide}>
            <PanelLeftClose />
          </DesktopIconButton>
        )}
      </header>
      {files.length > 0 && (
        <SearchField
          aria-label={t("searchProjectFiles")}
          placeholder={t("searchFilesPlaceholder")}
          value={searchText}
          onChange={(event) => setSearchText(event.target.value)}
          onClear={() => setSearchText("")}
          clearLabel={t("clearFileSearch")}
        />
      )}
      <div className={styles.content}>
        <ConfigurationWarning />
        {describe()}
      </div>
    </aside>
  );
}
