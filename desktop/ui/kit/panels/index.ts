/** Columns that the user resizes and hides, and the widths that they keep. */
export { followPointer } from "./follow-pointer.ts";
export { PanelHandle } from "./handle.tsx";
export { isWindowNarrow, useHiddenInNarrowWindow } from "./narrow-window.ts";
export { usePersistentSidebarLayout } from "./persistent-sidebar-layout.ts";
export { ResizableWorkspacePanel } from "./resizable-panel.tsx";
export { useSurroundingWidth } from "./surrounding-width.ts";
