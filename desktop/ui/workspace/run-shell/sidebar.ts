import { usePersistentSidebarLayout } from "../../kit/panels/index.ts";

export const MIN_WIDTH = 176;
export const MAX_WIDTH = 420;
/** What the sheet keeps beside the list. */
export const MIN_SHEET_WIDTH = 320;

/** How wide the list of a history is, and whether the user has hidden it. */
export type HistorySidebar = ReturnType<typeof usePersistentSidebarLayout>;

/** Runs and conversations of all projects have one layout of their list, which outlives the page. */
export function useHistorySidebar(): HistorySidebar {
  return usePersistentSidebarLayout("workspace-history", {
    defaultWidth: 248,
    minWidth: MIN_WIDTH,
    maxWidth: MAX_WIDTH,
  });
}
