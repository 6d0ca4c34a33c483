import { shallow } from "zustand/shallow";
import {
  createLiveRunCachePatch,
  createVisibleRunPatch,
  type LocalRunRecord,
  type RunHistoryEntry,
} from "../../model/runs/index.ts";
import type { DesktopState } from "../record/index.ts";

/**
 * Puts the newest version of a local run wherever the page has the one before. An error stays in sight
 * until the user has closed it, however much the run still tells.
 */
export function putRun(
  current: DesktopState,
  workflowId: string,
  run: LocalRunRecord | null | undefined,
  requestId?: string,
  options?: { revealUntracked?: boolean },
): Partial<DesktopState> {
  // The server's side of a project has a history of its own.
  const isLocal = current.selectedProjectSource === "local";
  const state = isLocal ? current : { ...current, selectedWorkflow: "" };
  const { output, ...visible } = createVisibleRunPatch(state, workflowId, run, requestId, options);
  const { runHistory, ...cache } = createLiveRunCachePatch(state, workflowId, run, requestId);
  return {
    ...cache,
    ...(runHistory && !isSameHistory(runHistory, state.runHistory) && { runHistory }),
    ...visible,
    ...(output && state.output.type !== "error" && { output }),
  };
}

/** A run that streams changes in every frame, and its line in the history hardly ever. */
function isSameHistory(next: RunHistoryEntry[], current: RunHistoryEntry[]): boolean {
  return (
    next.length === current.length && next.every((entry, place) => shallow(entry, current[place]))
  );
}
