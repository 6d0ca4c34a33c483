import { useState } from "react";
import { readSelectedFileContextKey } from "../../../model/files/index.ts";
import { useDesktopStore } from "../../../store/index.ts";
import { listParentPaths } from "./file-tree.ts";

export interface FileTreeState {
  /** The paths of the directories that are unfolded. */
  expanded: ReadonlySet<string>;
  toggle(path: string): void;
  /** Where the keyboard is, or was last. */
  focusedPath: string;
  setFocusedPath(path: string): void;
}

const NOTHING: Pick<FileTreeState, "expanded" | "focusedPath"> = {
  expanded: new Set(),
  focusedPath: "",
};

/** Begins anew with every project and folder, and unfolds whatever hides the file that is selected. */
export function useFileTreeState(): FileTreeState {
  const owner = useDesktopStore(readSelectedFileContextKey);
  const selectedPath = useDesktopStore((state) => state.selectedFilePath);
  const [state, setState] = useState({ owner: "", selectedPath: "", ...NOTHING });

  if (state.owner !== owner || state.selectedPath !== selectedPath) {
    const { expanded, focusedPath } = state.owner === owner ? state : NOTHING;
    const unfolded = new Set([...expanded, ...listParentPaths(selectedPath)]);
    setState({ owner, selectedPath, expanded: unfolded, focusedPath });
  }

  function toggle(path: string): void {
    setState((last) => {
      const expanded = new Set(last.expanded);
      if (!expanded.delete(path)) expanded.add(path);
      return { ...last, expanded };
    });
  }
  return {
    ...state,
    toggle,
    setFocusedPath: (focusedPath) => setState((last) => ({ ...last, focusedPath })),
  };
}
