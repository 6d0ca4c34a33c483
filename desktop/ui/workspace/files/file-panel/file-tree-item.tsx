/*
 * Draws one row of the file tree as a menu button, in one of two shapes: a directory that can be
 * unfolded, or a file with its icon and size. It holds no state: position, selection, focus and
 * unsaved changes come in as props, and clicks and keys go back out through the callbacks. A file
 * whose preview is binary or too large can still be clicked, but its title and description say why
 * it can't be edited.
 */
import {
  Braces,
  ChevronRight,
  Code,
  File,
  FileCode,
  FileText,
  Folder,
  FolderOpen,
} from "lucide-react";
import type { KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { DesktopMenuButton } from "../../../kit/lists/index.ts";
import { readExtension } from "../file-extension.ts";
import { UnsavedMark } from "../unsaved-mark.tsx";
import type { FileTreeFile, FileTreeRow } from "./file-tree.ts";
import styles from "./file-tree-view.module.css";

interface FileTreeItemProps {
  row: FileTreeRow;
  /** In pixels from the top of the list. */
  top: number;
  isSelected: boolean;
  isDirty: boolean;
  /** Whether the Tab key leads here; of all items it is one. */
  isTabStop: boolean;
  onFocus(): void;
  onActivate(): void;
  onKeyDown(event: KeyboardEvent): void;
}

export function FileTreeItem(props: FileTreeItemProps) {
  const { row, top, isSelected, isDirty, isTabStop, onFocus, onActivate, onKeyDown } = props;
  const { node, depth, isExpanded } = row;
  // A root starts at 10 pixels and a node at depth 2 at 10 + 28 = 38. A file has no chevron and
  // gets 19 more, so at depth 2 it starts at 57.
  const indent = 10 + 14 * depth;
  // What both shapes have in common. Depth counts from 0 but aria-level from 1. A tabIndex of -1
  // takes the item out of the Tab order and still lets a script focus it.
  const shared = {
    role: "treeitem",
    "aria-level": depth + 1,
    tabIndex: isTabStop ? 0 : -1,
    className: styles.item,
    onFocus,
    onClick: onActivate,
    onKeyDown,
  } as const;
  const { t } = useTranslation("desktop");

  if (node.kind === "directory") {
    return (
      <DesktopMenuButton
        {...shared}
        aria-expanded={isExpanded}
        title={node.path}
        style={{ top, paddingLeft: indent }}
      >
        <ChevronRight className={styles.chevron} />
        {isExpanded ? <FolderOpen /> : <Folder />}
        <span className={styles.name}>{node.name}</span>
        {isDirty && <UnsavedMark label={t("containsUnsavedFiles")} />}
      </DesktopMenuButton>
    );
  }
  // A translation key, or undefined for a file that can be edited; then the description is left
  // out and the title is the bare path.
  const problem = describeProblem(node.file);
  const label = problem && t(problem);
  return (
    <DesktopMenuButton
      {...shared}
      aria-selected={isSelected}
      aria-description={label && t("notEditable", { label })}
      title={label ? t("fileNotEditable", { path: node.path, label }) : node.path}
      style={{ top, paddingLeft: indent + 19 }}
    >
      {drawFileIcon(node.path)}
      <span className={styles.name}>{node.name}</span>
      {isDirty && <UnsavedMark label={t("unsaved")} />}
      <small>{formatFileSize(node.file.size)}</small>
    </DesktopMenuButton>
  );
}

function drawFileIcon(path: string) {
  switch (readExtension(path)) {
    case "ts":
    case "tsx":
      return <Code />;
    case "js":
    case "mjs":
    case "cjs":
      return <FileCode />;
    case "json":
      return <Braces />;
    case "md":
    case "txt":
      return <FileText />;
    default:
      return <File />;
  }
}

function describeProblem({ preview }: FileTreeFile["file"]) {
  if (preview === "binary") return "binaryFile";
  return preview === "too_large" ? "fileTooLarge" : undefined;
}

/** Shorter than the editor tells it. */
function formatFileSize(size: number): string {
  // 1023 gives "1023B", 1024 gives "1.0K" and 1536 gives "1.5K". There is no larger unit: five
  // mebibytes read "5120.0K".
  return size < 1024 ? `${size}B` : `${(size / 1024).toFixed(1)}K`;
}
