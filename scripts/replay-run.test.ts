/*
 * Runs the storyteller fixture once through the command line and checks that its printed output,
 * when replayed, gives records that agree with the run's own final report. The `before` hook fills
 * `printed` and `output`, which the tests share and only read. Replays go through `replay`, which
 * fixes clock and ids so that two results can be compared whole. The later tests vary how the
 * bytes are cut and how the events are grouped, and expect the same outcome.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { Readable } from "node:stream";
import { before, test, type TestContext } from "node:test";
import { orvanta } from "../cli/orvanta-process.testing.ts";
import {
  applyRuntimeEventsToRunRecord,
  getRuntimeDeltaEventKey,
  isMergeableRuntimeOutputDeltaEvent,
  mergeRuntimeDeltaEvents,
  type LocalProjectRuntimeEvent,
  type RuntimeEvent,
} from "../desktop/ui/model/runs/index.ts";
import { readRunProcessOutput, replayRun, type RunProcessOutput } from "./replay-run.ts";

let printed: Buffer;
let output: RunProcessOutput;

before(async () => {
  const project = path.join(import.meta.dirname, "fixtures/storyteller");
  const env = { ORVANTA_DESKTOP_RUNTIME_EVENTS: "1" };
  const { stdout, stderr } = await orvanta(["json", project], { env });
  assert.equal(stderr, "");
  printed = Buffer.from(stdout);
  output = await readRunProcessOutput(Readable.from([printed]));
});

/** The same ids and times for every replay. */
function replay(t: TestContext, events: RuntimeEvent[]) {
  // Counts from 1 again in each replay, so two replays match only if they ask for ids equally
  // often and in the same order.
  let ids = 0;
  t.mock.timers.enable({ apis: ["Date"], now: 0 });
  t.mock.method(crypto, "randomUUID", () => String((ids += 1)));
  const records = replayRun({ ...output, events });
  // Mock timers that are already enabled can't be enabled again, so without this the second replay
  // within one test would throw.
  t.mock.reset();
  return records;
}

test("a record that is built live says what the final report says", (t) => {
  const report = output.report!;
  const { run, conversation } = replay(t, output.events);
  // The round trip through JSON drops keys whose value is undefined. The report was read from
  // printed text and can't have them, and the strict comparison would count them as a difference.
  assert.deepEqual(JSON.parse(JSON.stringify(run!.report.nodes)), report.nodes);
  const [story, moral] = run!.report.outputs;
  assert.deepEqual(story, report.outputs[0]);
  assert.deepEqual(
    story!.output.items.map(({ title, content }) => `${title}: ${content}`),
    [
      "Output: Once upon a time…",
      "Tale: A dragon met a mouse, and then they had tea. The end.",
      "Cast: 🐉 and 🐁",
    ],
  );
  assert.equal(moral!.order, 2);
  assert.equal(run!.status, "success");

  const answer = conversation!.messages.at(-1)!;
  const reported = report.outputs.flatMap((entry) => entry.output.items);
  assert.deepEqual(answer.items, reported);
  assert.equal(answer.status, "success");
});

test("however the output is split, the events are the same", async () => {
  // Size 1 parts the bytes of any character that is longer than one byte in UTF-8, and also cuts
  // through the event prefix.
  for (const size of [1, 7, 1000]) {
    const pieces = Array.from({ length: Math.ceil(printed.length / size) }, (_, index) =>
      printed.subarray(index * size, (index + 1) * size),
    );
    assert.deepEqual(await readRunProcessOutput(Readable.from(pieces)), output);
  }
});

test("however the events are batched, the records are the same", (t) => {
  const expected = replay(t, output.events);
  for (const size of [4, 100]) {
    const joined = joinDeltas(output.events, size);
    // If nothing had been merged, the comparison below would prove nothing.
    assert.ok(joined.length < output.events.length);
    assert.deepEqual(replay(t, joined), expected);
  }
  const context = { workflowId: "replay", requestId: "req-replay" };
  // This call runs on the real clock and ids, so it matches only while the run record depends on
  // neither.
  assert.deepEqual(applyRuntimeEventsToRunRecord(null, output.events, context), expected.run);
});

/** As the page does it: within a frame, the text of one item becomes one event. */
function joinDeltas(events: RuntimeEvent[], frame: number): RuntimeEvent[] {
  const joined: LocalProjectRuntimeEvent[] = [];
  let pending = new Map<string, LocalProjectRuntimeEvent>();
  const flush = () => {
    joined.push(...pending.values());
    pending = new Map();
  };
  events.forEach((event, index) => {
    const payload = { projectId: "replay", event };
    // Flushing before any other event keeps the text ahead of what followed it. With a frame of 4,
    // the indexes 0, 4 and 8 flush as well; at 0 nothing is pending yet.
    if (index % frame === 0 || !isMergeableRuntimeOutputDeltaEvent(payload)) flush();
    if (!isMergeableRuntimeOutputDeltaEvent(payload)) return joined.push(payload);
    const key = getRuntimeDeltaEventKey(payload);
    return pending.set(key, mergeRuntimeDeltaEvents(pending.get(key), payload));
  });
  // No further event comes to flush the last frame.
  flush();
  return joined.map(({ event }) => event);
}
