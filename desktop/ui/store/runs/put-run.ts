import { shallow } from "zustand/shallow";
import {
  createLiveRunCachePatch,
  createVisibleRunPatch,
  type LocalRunRecord,
  type RunHistoryEntry,
} from "../../model/runs/index.ts";
import type { DesktopState } from "../record/index.ts";
import type { RunPlace } from "./request.ts";

/**
 * Puts the newest version of a run wherever the page has the one before. An error stays in sight until the
 * user has closed it, however much the run still tells.
 */
export function putRun(
  state: DesktopState,
  { workflowId, requestId, source }: RunPlace,
  run: LocalRunRecord | null | undefined,
): Partial<DesktopState> {
  const { output, ...visible } = createVisibleRunPatch(state, run, requestId);
  const cache = createLiveRunCachePatch(state, workflowId, run, requestId, source);
  const { runHistory, ...records } = cache;
  return {
    ...records,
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
