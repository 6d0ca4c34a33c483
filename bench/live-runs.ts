/** What the page's one thread spends on a run that it follows. */
import {
  applyRuntimeEventsToRunRecord,
  applyRuntimeEventToRunRecord,
  createLiveLocalRunRecord,
  type LocalRunRecord,
  type RuntimeEvent,
} from "../desktop/ui/model/runs/index.ts";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 21;
const RUN = { runId: "run", workflowName: "workflow" };
const TIME = "2026-01-01T00:00:00.000Z";
const CONTEXT = { workflowId: "workflow" };

/** As many as a quick workflow sends while the page draws one frame. */
const EVENTS_IN_A_FRAME = 300;
const FRAMES = 10;

/** A run that has gone on for long must not be slower to follow than one that has just begun. */
export async function measureLiveRunEvents(): Promise<Measurement[]> {
  const short = createFollower(50, EVENTS_IN_A_FRAME);
  const long = createFollower(5000, EVENTS_IN_A_FRAME);
  const shortAlone = createFollower(50, 1);
  const longAlone = createFollower(5000, 1);
  return [
    {
      what: "event applied in the page, run of 50 nodes",
      value: await median(TRIES, async () => short()),
      unit: "µs",
    },
    {
      what: "… run of 5,000 nodes",
      value: await median(TRIES, async () => long() / short()),
      unit: "×",
      atMost: 1.5,
    },
    {
      what: "… run of 5,000 nodes, each event alone",
      value: await median(TRIES, async () => longAlone() / shortAlone()),
      unit: "×",
      atMost: 1.5,
    },
  ];
}

/** Measures what one event costs in a run that has come this far. */
function createFollower(nodes: number, eventsTogether: number): () => number {
  const begun = follow(createRecord(), createNodeEvents(0, nodes));
  const events = createNodeEvents(nodes, (EVENTS_IN_A_FRAME * FRAMES) / 3);
  const batches = Array.from({ length: events.length / eventsTogether }, (_, batch) =>
    events.slice(batch * eventsTogether, (batch + 1) * eventsTogether),
  );
  return () => {
    // Each try goes back to where the run was, which costs once what no page does.
    const record = follow(begun, createNodeEvents(-1, 1));
    return time(() => batches.reduce(follow, record)) / events.length;
  };
}

/** Text must not be copied for every piece that is added to it. */
export async function measureStreamedText(): Promise<Measurement[]> {
  const chunk = "x".repeat(200);
  const timeText = (pieces: number) =>
    time(() => {
      let record = createRecord();
      for (let chunkOrder = 1; chunkOrder <= pieces; chunkOrder += 1) {
        const event = createNodeEvent("node_chunk", 1, { chunk, chunkOrder });
        record = applyRuntimeEventToRunRecord(record, event, CONTEXT);
      }
      JSON.stringify(record);
    });
  return [
    {
      what: "2 MB of streamed text in 10,000 pieces",
      value: await median(TRIES, async () => timeText(10_000) / 1000),
      unit: "ms",
    },
    {
      what: "… four times as much",
      value: await median(TRIES, async () => timeText(40_000) / timeText(10_000)),
      unit: "×",
      atMost: 6,
    },
  ];
}

/** In microseconds. */
function time(operation: () => unknown): number {
  const startedAt = performance.now();
  operation();
  return (performance.now() - startedAt) * 1000;
}

function createRecord(): LocalRunRecord {
  return createLiveLocalRunRecord({ ...RUN, startedAt: TIME });
}

function follow(record: LocalRunRecord, events: RuntimeEvent[]): LocalRunRecord {
  return applyRuntimeEventsToRunRecord(record, events, CONTEXT);
}

/** Each node starts, says something, and ends when the next one has begun to speak. */
function createNodeEvents(first: number, count: number): RuntimeEvent[] {
  return Array.from({ length: count }, (_, index) => first + index).flatMap((node) => [
    createNodeEvent("node_started", node, {}),
    createNodeEvent("node_chunk", node, { chunk: "A few words.", chunkOrder: 1 }),
    createNodeEvent("node_finished", node - 1, { status: "success", output: "A few words." }),
  ]);
}

function createNodeEvent(type: string, node: number, fields: object): RuntimeEvent {
  const executionId = `1767225600000-${node}-output`;
  const execution = { executionId, nodeName: "output", kind: "stream-node", startedAt: TIME };
  return { ...RUN, type, ...execution, ...fields } as RuntimeEvent;
}
