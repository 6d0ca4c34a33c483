/*
 * Checks in which order the blocks of a run come out, and under which keys. Small builders make
 * partial nodes, outputs and questions, createRun wraps them into a record, and the tests compare
 * the list of keys. Node orders and start times are chosen so that placing by id, by title and by
 * time would give different results.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { LocalRunRecord } from "../../../model/runs/index.ts";
import { addFallbackMarkdown, createRunOutputBlocks } from "./index.ts";

/**
 * Takes one digit, as the second follows a fixed zero. Times of this one format compare correctly
 * as text, which the placing by time relies on.
 */
const at = (second: number) => `2026-12-30T10:00:0${second}.000Z`;

/**
 * The second entry is no output item and has to be filtered out, while the first keeps the block
 * alive although its content is empty.
 */
const say = (nodeOrder: number, order = nodeOrder) => ({
  order,
  nodeOrder,
  output: { items: [{ id: "", title: "Output", content: "" }, "no item"] },
});

/** A node that gives its answer in a form of its own, so that nothing names its question. */
const ask = (order: number) => ({
  order,
  startedAt: at(9),
  metadata: { type: "user-input", title: "?" },
});

/**
 * Names its question in the output, so the question is placed by id, whatever its time says.
 */
const answered = (requestId: string, order: number) => ({
  order,
  startedAt: at(order),
  name: "user-input",
  output: { requestId },
});

const question = (requestId: string, second = 9) => ({
  requestId,
  createdAt: at(second),
  metadata: { title: "?" },
});

const answer = (requestId: string, second?: number) => ({
  requestId,
  request: question(requestId, second),
});

/**
 * The cast lets a test give just the fields it is about; nodes and outputs are empty unless the
 * report sets them.
 */
function createRun(report: object, fields: object = {}) {
  return { report: { nodes: [], outputs: [], ...report }, ...fields } as unknown as LocalRunRecord;
}

const readKeys = (run: LocalRunRecord) => createRunOutputBlocks(run).map(({ key }) => key);

// The three questions share one title and take nodes 2, 4 and 6 in turn. By time alone all of them
// would land on node 6, since everything here carries second 9.
test("each round of a loop has its own question, also when they are all asked again at once", () => {
  const run = createRun(
    {
      nodes: [ask(2), ask(4), ask(6)],
      outputs: [say(1), say(3), say(5)],
      resolvedUserInputs: [answer("first"), answer("second")],
    },
    { status: "waiting_for_input", pendingUserInput: question("third") },
  );
  assert.deepEqual(readKeys(run), [
    "output-1",
    "resolved-first",
    "output-3",
    "resolved-second",
    "output-5",
    "pending-third",
  ]);
});

// Node 1 carries the request in its error, which isn't read for placing; the question takes node 3
// by its title.
test("a question in a loop stands behind what was said before it", () => {
  const error = { metadata: { request: question("q") } };
  const nodes = [{ order: 1, error }, { order: 2 }, ask(3)];
  const waiting = { status: "waiting_for_input", pendingUserInput: question("q") };
  const run = createRun({ nodes, outputs: [say(2)] }, waiting);
  assert.deepEqual(readKeys(run), ["output-2", "pending-q"]);
});

// No node asks for the approval, so second 3 places it at node 2, the last one begun by then. It
// ties with the answered question there, and the stable sort leaves the pending one behind.
test("an approval stands behind what led to it, although the workflow around it has stopped", () => {
  const error = { metadata: { request: { requestId: "approval" } } };
  const child = { order: 1, startedAt: at(1), error };
  const nodes = [child, answered("q", 2)];
  const pendingUserInput = { requestId: "approval", createdAt: at(3) };
  const run = createRun(
    { nodes, resolvedUserInputs: [answer("q")] },
    { status: "waiting_for_input", pendingUserInput },
  );
  assert.deepEqual(readKeys(run), ["resolved-q", "pending-approval"]);
});

// Ids win over times: the timer stays at node 1 though node 2 had begun before it. The approval
// falls to node 2 by its time, the quick one by startedBefore instead of node 3, and the one
// without a request goes last.
test("what names its node stands there, and an approval where it was asked", () => {
  const nodes = [
    { order: 1, startedAt: at(1), name: "timer", output: { timerId: "tea" } },
    answered("named", 2),
    { order: 3, startedAt: at(4) },
  ];
  const resolvedUserInputs = [
    answer("named", 5),
    { ...answer("approval", 3), request: { createdAt: at(3), metadata: { title: "approval" } } },
    // What it allowed has begun within the same millisecond.
    { requestId: "quick", request: { createdAt: at(4) }, startedBefore: 2 },
    { requestId: "unknown" },
  ];
  const timers = [{ timerId: "tea", startedAt: at(3) }];
  assert.deepEqual(
    readKeys(createRun({ nodes, outputs: [say(3), say(1)], timers, resolvedUserInputs })),
    [
      "output-1",
      "timer-tea",
      "resolved-named",
      "resolved-approval",
      "resolved-quick",
      "output-3",
      "resolved-unknown",
    ],
  );
});

// Nodes 1 and 7 carry the id but don't begin the question, and of nodes 3 and 5 the first counts.
test("a question stands where it was first asked, whoever passes its answer on", () => {
  const passedOn = (order: number) => ({ ...answered("q", order), name: "run-workflow" });
  const nodes = [passedOn(1), answered("q", 3), answered("q", 5), passedOn(7)];
  const outputs = [2, 4, 6, 8].map((order) => say(order));
  assert.deepEqual(readKeys(createRun({ nodes, outputs, resolvedUserInputs: [answer("q")] })), [
    "output-2",
    "resolved-q",
    "output-4",
    "output-6",
    "output-8",
  ]);
});

// An empty list in the report counts as none, so the answers kept on the run itself are used.
test("an answer is there although the process that took it has died before it could say so", () => {
  const fields = { resolvedUserInputs: [answer("first")] };
  assert.deepEqual(readKeys(createRun({ resolvedUserInputs: [] }, fields)), ["resolved-first"]);
});

// Keys come from nodeOrder, here 2 and 5, and not from the place in the list, which is swapped
// between the two reports.
test("an output keeps its identity when it takes another place in the final report", () => {
  const streamed = readKeys(createRun({ outputs: [say(2, 1), say(5, 2)] }));
  assert.deepEqual(readKeys(createRun({ outputs: [say(5, 1), say(2, 2)] })), streamed);
});

// Without nodes everything stands at 0, so the text gets -0.5 before a question and 0.5 after a
// lone timer. Returned items share order 0 with the question and come first by their rank.
test("a text without items stands before the first question, and gives way to items", () => {
  const resolvedUserInputs = [answer("q")];
  const place = (report: object) =>
    addFallbackMarkdown(createRunOutputBlocks(createRun(report)), "text").map(({ key }) => key);
  assert.deepEqual(place({ resolvedUserInputs }), ["markdown-fallback", "resolved-q"]);
  assert.deepEqual(place({ timers: [{ timerId: "t", startedAt: at(1) }] }), [
    "timer-t",
    "markdown-fallback",
  ]);
  assert.deepEqual(place({ outputs: [say(1)] }), ["output-1"]);
  const returned = { result: { ok: true, data: { output: say(1).output } } };
  assert.deepEqual(place({ ...returned, resolvedUserInputs }), ["output-fallback", "resolved-q"]);
});
