/**
 * Takes in what runs tell while they go on.
 *
 * A fast run tells thousands of things in a second. The pieces of an output item that streams wait for at
 * most a frame and are joined; any other event lets them go first and follows at once. Whatever arrives in
 * the same moment is applied together, in its order, in one update of the store.
 */
import { appendRuntimeOutputText, readRuntimeEventStreamText } from "@orvanta/shared/live-runs";
import {
  applyRuntimeEventsToRunRecord,
  findProjectOfRun,
  findRuntimeEventRunRecord,
  getRuntimeDeltaEventKey,
  isMergeableRuntimeOutputDeltaEvent,
  isRunOpen,
  mergeRuntimeDeltaEvents,
  type LocalProjectRuntimeEvent,
  type RuntimeEvent,
} from "../../model/runs/index.ts";
import {
  applyEventsToConversations,
  persistWorkflowConversations,
  readConversations,
} from "../turns/index.ts";
import { putRun } from "./put-run.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";

const FRAME_MS = 16;

/** Joined pieces of output items by item, in the order in which the items began. */
let pendingRuntimeDeltaEvents = new Map<string, LocalProjectRuntimeEvent>();
let pendingRuntimeDeltaFlushId: ReturnType<typeof setTimeout> | undefined;
let arrivedEvents: LocalProjectRuntimeEvent[] = [];
/** What comes while the page reads how the runs stand; some of it is in there already. */
let heldEvents: LocalProjectRuntimeEvent[] | undefined;
/** Whether only what runs say in conversations is held. */
let areOnlyAnswersHeld = false;

export function enqueueLocalRuntimeEvent(payload: LocalProjectRuntimeEvent): void {
  if (heldEvents && (payload.conversationId || !areOnlyAnswersHeld)) {
    heldEvents.push(payload);
  } else if (isMergeableRuntimeOutputDeltaEvent(payload)) {
    const key = getRuntimeDeltaEventKey(payload);
    const pending = pendingRuntimeDeltaEvents.get(key);
    pendingRuntimeDeltaEvents.set(key, mergeRuntimeDeltaEvents(pending, payload));
    pendingRuntimeDeltaFlushId ??= setTimeout(flushPendingRuntimeEvents, FRAME_MS);
  } else {
    if (arrivedEvents.length === 0) queueMicrotask(flushPendingRuntimeEvents);
    takePendingDeltas();
    arrivedEvents.push(payload);
  }
}

function takePendingDeltas(): void {
  clearTimeout(pendingRuntimeDeltaFlushId);
  pendingRuntimeDeltaFlushId = undefined;
  arrivedEvents.push(...pendingRuntimeDeltaEvents.values());
  pendingRuntimeDeltaEvents = new Map();
}

/** Applies what has arrived, for those who must know how the runs stand now. */
export function flushPendingRuntimeEvents(): void {
  takePendingDeltas();
  if (arrivedEvents.length === 0) return;
  const runs = Map.groupBy(arrivedEvents, ({ projectId, requestId, event }) =>
    [projectId, requestId, event.runId].join("\0"),
  );
  const hasNewTitle = arrivedEvents.some(
    ({ event }) => event.type === "conversation_title_updated",
  );
  arrivedEvents = [];
  useDesktopStore.setState((state) =>
    [...runs.values()].reduce((next, events) => ({ ...next, ...applyEvents(next, events) }), state),
  );
  // What a run says is stored by the host.
  if (hasNewTitle) persistWorkflowConversations();
}

export function holdRuntimeEvents(): void {
  flushPendingRuntimeEvents();
  heldEvents ??= [];
  areOnlyAnswersHeld = false;
}

/** Goes on with the events behind the last one that the page has read; answers may have to wait on. */
export function releaseRuntimeEvents(lastEventOrder = 0, { areAnswersHeld = false } = {}): void {
  const events = heldEvents ?? [];
  heldEvents = areAnswersHeld ? [] : undefined;
  areOnlyAnswersHeld = areAnswersHeld;
  for (const payload of events) {
    if ((payload.order ?? Infinity) > lastEventOrder) enqueueLocalRuntimeEvent(payload);
  }
}

/** All events belong to one run. */
function applyEvents(
  state: DesktopState,
  payloads: LocalProjectRuntimeEvent[],
): Partial<DesktopState> {
  const { requestId, conversationId, event, start, source = "local" } = payloads[0]!;
  const ids = { runId: event.runId, requestId };
  const workflowId = findProjectOfRun(state, payloads[0]!.projectId, ids);
  const known = findRuntimeEventRunRecord(state, workflowId, ids, source) ?? start;
  const isOpen = workflowId === state.selectedWorkflow && source === state.selectedProjectSource;
  // Nobody looks at what is still told of a run that the page has dropped.
  if (!known && !isOpen) return {};
  const events = payloads.map((payload) => payload.event);
  const context = { workflowId, conversationId, requestId };
  const told = applyRuntimeEventsToRunRecord(known, events, context);
  // A schedule runs other projects as well: what has ended there is read again when somebody looks at it.
  const isLeft = told && !isRunOpen(told) && !isOpen && source === "local";
  const run = isLeft ? { ...told, localReportStored: true as const } : told;
  const place = { workflowId, requestId, source };
  const patch = putRun(state, place, run);
  const conversations = applyEventsToConversations(
    readConversations(state, source),
    events,
    context,
  );
  return {
    [source === "local" ? "workflowConversations" : "serverConversations"]: conversations,
    ...patch,
    ...(patch.selectedRun &&
      !conversationId && { runOutputMarkdown: addStreamedText(state.runOutputMarkdown, events) }),
  };
}

function addStreamedText(streamed: string, events: RuntimeEvent[]): string {
  return events.reduce((text, event) => {
    const isNewLine = event.type === "node_chunk" && event.chunkOrder === 1;
    return appendRuntimeOutputText(text, readRuntimeEventStreamText(event) ?? "", isNewLine);
  }, streamed);
}
