/** What the host spends on a run that goes on: its events are kept before the page hears of them. */
import path from "node:path";
import { setImmediate as turn } from "node:timers/promises";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { createLiveLocalRunRecord, type RuntimeEvent } from "@orvanta/shared/live-runs";
import { LiveRuns, type RunHost } from "../desktop/host/runs/index.ts";
import { middle, type Measurement } from "./measurement.ts";

const TRIES = 5;
const NODES = 20_000;
/**
 * The 3,000 in the labels of measureFollowedRun comes from this number: followRun measures 100
 * turns at either end, and 100 × 30 = 3,000. Change them together.
 */
const EVENTS_IN_A_TURN = 30;

export async function measureFollowedRun(): Promise<Measurement[]> {
  const runs: { first: number; last: number }[] = [];
  for (let index = 0; index < TRIES; index += 1) runs.push(await followRun());
  const first = middle(runs.map((run) => run.first));
  // The ratio is taken within each run before the middle one is picked, so a run that was slow
  // throughout doesn't look like one that slowed down: 4 µs rising to 5 µs gives 1.25, and so does
  // 8 µs rising to 10 µs.
  const last = middle(runs.map((run) => run.last / run.first));
  return [
    { what: "event of a run kept by the host, the first 3,000", value: first, unit: "µs" },
    { what: `… the last 3,000 of ${NODES * 3}`, value: last, unit: "×", atMost: 1.5 },
  ];
}

function followRun(): Promise<{ first: number; last: number }> {
  return withTemporaryFolder(async (folder) => {
    // Resolves at once and ignores its arguments. The cast below keeps the type checker from
    // noticing that the host has just these two members, so code in LiveRuns that reaches for
    // another one finds undefined at run time.
    const store = { withLocalRunFileReferenceWrite: async () => {} };
    const host = { store, send: () => {} } as unknown as RunHost;
    const times: number[] = [];
    const run = { runId: "run", workflowName: "workflow" };
    const start = {
      projectId: "project",
      requestId: "request",
      runRecord: createLiveLocalRunRecord({ ...run, startedAt: "2026-01-01T00:00:00.000Z" }),
    };
    await new LiveRuns(path.join(folder, "data")).follow(host, start, async (followed) => {
      const events = createEvents(run);
      // Thirty is a multiple of a node's three events, so each turn carries ten whole nodes, and
      // 60,000 events make 2,000 turns.
      for (let place = 0; place < events.length; place += EVENTS_IN_A_TURN) {
        const startedAt = performance.now();
        for (const event of events.slice(place, place + EVENTS_IN_A_TURN)) {
          followed.host.send("onLocalProjectRuntimeEvent", { projectId: "project", event });
        }
        // Passes them on.
        await Promise.resolve();
        // Taken before the wait below, so that whatever the event loop catches up on there isn't
        // counted. That wait comes at places 0, 3,000, 6,000 and so on, once in a hundred turns.
        times.push(performance.now() - startedAt);
        if (place % 3000 === 0) await turn();
      }
      return { exitCode: 0, stdout: "", stderr: "", report: null, cancelled: false };
    });
    // Turns milliseconds for a whole turn into microseconds for one event: 100 turns that took 12
    // ms together give 12 × 1000 / (100 × 30) = 4.
    const measure = (turns: number[]) =>
      (turns.reduce((sum, time) => sum + time, 0) * 1000) / (turns.length * EVENTS_IN_A_TURN);
    return { first: measure(times.slice(0, 100)), last: measure(times.slice(-100)) };
  });
}

function createEvents(run: object): RuntimeEvent[] {
  const startedAt = "2026-01-01T00:00:00.000Z";
  return Array.from({ length: NODES }, (_, order) => {
    const node = { ...run, executionId: `${order}-output`, nodeName: "output", kind: "node" };
    return [
      { ...node, type: "node_started", startedAt },
      { ...node, type: "node_chunk", chunk: "A few words.", chunkOrder: 1, timestamp: startedAt },
      { ...node, type: "node_finished", status: "success", output: "A few words.", startedAt },
    ];
  }).flat() as unknown as RuntimeEvent[];
}
