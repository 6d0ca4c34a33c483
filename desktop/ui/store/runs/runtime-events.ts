/**
 * Takes in what runs tell while they go on.
 *
 * A fast run tells thousands of things in a second. Its events wait for at most a frame and are then
 * applied together, in their order, in one update of the store.
 */
import {
  applyRuntimeEventsToRunRecord,
  findRuntimeEventRunRecord,
  getRuntimeDeltaEventKey,
  isMergeableRuntimeOutputDeltaEvent,
  mergeRuntimeDeltaEvents,
  type LocalProjectRuntimeEvent,
} from "../../model/runs/index.ts";
import { applyEventsToConversations } from "../conversations/conversation-turns.ts";
import { putRun } from "./put-run.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";

const FRAME_MS = 16;

let pendingEvents: LocalProjectRuntimeEvent[] = [];
/** The deltas that later ones may still join, by their key: where each stands in the list above. */
const openDeltas = new Map<string, number>();
let flushTimer: ReturnType<typeof setTimeout> | undefined;

export function enqueueLocalRuntimeEvent(payload: LocalProjectRuntimeEvent): void {
  flushTimer ??= setTimeout(flushPendingRuntimeEvents, FRAME_MS);
  if (!isMergeableRuntimeOutputDeltaEvent(payload)) {
    openDeltas.clear();
    pendingEvents.push(payload);
    return;
  }
  const key = getRuntimeDeltaEventKey(payload);
  const place = openDeltas.get(key);
  if (place === undefined) openDeltas.set(key, pendingEvents.push(payload) - 1);
  else pendingEvents[place] = mergeRuntimeDeltaEvents(pendingEvents[place], payload);
}

export function flushPendingRuntimeEvents(): void {
  clearTimeout(flushTimer);
  flushTimer = undefined;
  openDeltas.clear();
  if (pendingEvents.length === 0) return;
  const runs = Map.groupBy(pendingEvents, ({ projectId, requestId, event }) =>
    [projectId, requestId, event.runId].join("\0"),
  );
  pendingEvents = [];
  useDesktopStore.setState((state) =>
    [...runs.values()].reduce((next, events) => ({ ...next, ...applyEvents(next, events) }), state),
  );
}

/** All events belong to one run. */
function applyEvents(
  state: DesktopState,
  payloads: LocalProjectRuntimeEvent[],
): Partial<DesktopState> {
  const { projectId, requestId, conversationId, event } = payloads[0]!;
  const known = findRuntimeEventRunRecord(state, projectId, { runId: event.runId, requestId });
  // A schedule runs other projects as well, which nobody looks at.
  if (!known && projectId !== state.selectedWorkflow) return {};
  const events = payloads.map((payload) => payload.event);
  const context = { workflowId: projectId, conversationId, requestId };
  const run = applyRuntimeEventsToRunRecord(known, events, context);
  return {
    workflowConversations: applyEventsToConversations(state.workflowConversations, payloads),
    ...putRun(state, projectId, run, requestId, { revealUntracked: !conversationId }),
  };
}
