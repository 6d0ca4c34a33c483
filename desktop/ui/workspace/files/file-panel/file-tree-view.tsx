/*
 * Turns the tree into a flat list of rows and draws those near the visible part, each placed at
 * its index times the row height. Which directories are unfolded and where the keyboard is come
 * from the caller's state, the selected and the unsaved paths from the store. A key on an item
 * goes through handleKey to findKeyAction, and the action found there folds a directory or moves
 * the focus with focusRow. The tab stop and the selected row are drawn even when out of sight,
 * because focusing and scrolling look them up in the DOM.
 */
import { useEffect, useMemo, useRef, type KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { setSelectedFilePath, useDesktopStore } from "../../../store/index.ts";
import type { FileTreeState } from "./file-tree-state.ts";
import {
  findDirectoriesOf,
  listFileTreeRows,
  listParentPaths,
  type FileTreeNode,
  type FileTreeRow,
} from "./file-tree.ts";
import { FileTreeItem } from "./file-tree-item.tsx";
import styles from "./file-tree-view.module.css";
import { useRowsInSight } from "./rows-in-sight.ts";

/** An item and the gap below it. */
const ROW_HEIGHT = 29;

interface FileTreeProps {
  nodes: FileTreeNode[];
  state: FileTreeState;
  /** While something is searched, nothing that was found is folded away. */
  isSearching: boolean;
}

/** Draws only the rows in sight, so that it is as quick with ten thousand files as with ten. */
export function FileTree({ nodes, state, isSearching }: FileTreeProps) {
  const { expanded, toggle, focusedPath, setFocusedPath } = state;
  const { t } = useTranslation("desktop");
  const list = useRef<HTMLDivElement>(null);
  const selectedPath = useDesktopStore((store) => store.selectedFilePath);
  // The shallow comparison keeps the old array while its entries are the same, so that other
  // changes in the store don't make the directories below be searched anew.
  const dirtyPaths = useDesktopStore(useShallow((store) => store.dirtyFilePaths));
  const dirtyDirectories = useMemo(() => findDirectoriesOf(nodes, dirtyPaths), [nodes, dirtyPaths]);
  // A search counts every directory as unfolded without touching the expanded set, so the user's
  // own folding is back when it ends.
  const rows = useMemo(
    () => listFileTreeRows(nodes, (path) => isSearching || expanded.has(path)),
    [nodes, isSearching, expanded],
  );
  const findRow = (path: string) => rows.findIndex(({ node }) => node.path === path);
  const selected = findRow(selectedPath);
  // The focused row, else the selected one, else the first. If the focused file was folded away,
  // findRow gives -1 and a selected row at 4 becomes the tab stop.
  const tabStop = [findRow(focusedPath), selected].find((index) => index >= 0) ?? 0;

  // A file that is selected elsewhere comes into sight, once.
  const shownPath = useRef("");
  // While the selected file is in no row, its path isn't noted, so it is scrolled to as soon as
  // its row appears. Once noted, folding and unfolding around it doesn't scroll again.
  useEffect(() => {
    if (selected < 0 || shownPath.current === selectedPath) return;
    shownPath.current = selectedPath;
    list.current!.querySelector("[aria-selected=true]")!.scrollIntoView({ block: "nearest" });
  }, [selected, selectedPath]);

  // An index outside the rows, such as -1 for a path not found or one past the last row, leaves
  // the focus where it is.
  function focusRow(index: number): void {
    const row = rows[index];
    if (!row) return;
    // Its item is drawn before it takes the focus, wherever it is.
    flushSync(() => setFocusedPath(row.node.path));
    list.current!.querySelector<HTMLElement>("[tabindex='0']")!.focus();
  }

  function activate({ kind, path }: FileTreeNode): void {
    if (kind === "directory") toggle(path);
    else void setSelectedFilePath(path);
  }

  function handleKey(event: KeyboardEvent, index: number): void {
    const action = findKeyAction(event.key, rows[index]!, index);
    // Keys without an action, such as Tab and Enter, keep what the browser does with them.
    if (!action) return;
    event.preventDefault();
    action();
  }

  function findKeyAction(key: string, row: FileTreeRow, index: number): (() => void) | undefined {
    const { node, isExpanded } = row;
    switch (key) {
      case "ArrowDown":
        return () => focusRow(index + 1);
      case "ArrowUp":
        return () => focusRow(index - 1);
      case "Home":
        return () => focusRow(0);
      case "End":
        return () => focusRow(rows.length - 1);
      case "ArrowRight":
        if (node.kind === "file") return undefined;
        // The row after an unfolded directory is its first child, since children are listed
        // directly behind it.
        return isExpanded ? () => focusRow(index + 1) : () => toggle(node.path);
      case "ArrowLeft":
        if (isExpanded) return () => toggle(node.path);
        // For "src/lib/a.ts" the parents are "src" and "src/lib", and the last of them is the row
        // to go to.
        return () => focusRow(findRow(listParentPaths(node.path).at(-1) ?? ""));
      default:
        return undefined;
    }
  }

  const { first, end } = useRowsInSight(list, ROW_HEIGHT);
  return (
    <div
      ref={list}
      role="tree"
      aria-label={t("projectFiles")}
      className={styles.tree}
      style={{ height: rows.length * ROW_HEIGHT }}
    >
      {rows.map((row, index) => {
        // Scrolled 1000 pixels into the list in a scroller 600 high, first is 12 and end is 12 +
        // 21 + 36 = 69: rows 12 to 68 are drawn, while about 34 to 55 are in sight.
        const isDrawn = (index >= first && index < end) || index === tabStop || index === selected;
        if (!isDrawn) return undefined;
        const { path, kind } = row.node;
        return (
          <FileTreeItem
            key={path}
            row={row}
            top={index * ROW_HEIGHT}
            isSelected={index === selected}
            isDirty={kind === "file" ? dirtyPaths.includes(path) : dirtyDirectories.has(path)}
            isTabStop={index === tabStop}
            onFocus={() => setFocusedPath(path)}
            onActivate={() => activate(row.node)}
            onKeyDown={(event) => handleKey(event, index)}
          />
        );
      })}
    </div>
  );
}
