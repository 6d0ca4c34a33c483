/*
 * Feeds bytes to an output reader as a process would print them, and compares the events, the
 * remaining output and the report that come out. Events arrive through the callback during
 * `write`, while output and report are known only after `end`.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import { createRunOutputReader } from "./run-output.ts";

const PREFIX = "__ORVANTA_RUNTIME_EVENT__";

test("events leave the output as soon as their lines are complete, in pieces of any size", () => {
  // Only the first, third and last lines are events. The `7` parses but is no record, and
  // `timer_started` lacks its timer, so both stay in the output like the broken JSON.
  const lines = [
    `${PREFIX}{"type":"é🫖"}\n`,
    "é plain\n",
    `${PREFIX}{"type":"windows"}\r\n`,
    ` ${PREFIX}{"type":"not at the start"}\n`,
    `${PREFIX}{"type":"broken\n`,
    `${PREFIX}7\r\n`,
    `${PREFIX}{"type":"timer_started"}\n`,
    `${PREFIX}{"type":"without an end"}`,
  ];
  const bytes = Buffer.from(lines.join(""));
  // Pieces of one byte cut `é` and the emoji apart, which fails unless the decoder keeps
  // incomplete characters between writes.
  for (const size of [1, 2, 7, 64, bytes.length]) {
    const events: RuntimeEvent[] = [];
    const reader = createRunOutputReader((event) => events.push(event));
    for (let start = 0; start < bytes.length; start += size) {
      reader.write(bytes.subarray(start, start + size));
    }
    assert.deepEqual(
      events.map(({ type }) => type),
      ["é🫖", "windows"],
    );
    assert.equal(
      reader.end().stdout,
      [1, 3, 4, 5, 6]
        .map((index) => lines[index])
        .join("")
        .trim(),
    );
    // The last line has no line break, so its event comes only with `end`, after the check above
    // has seen two.
    assert.equal(events.at(-1)!.type, "without an end");
  }
});

test("the report is found among all that others print", () => {
  const print = (value: object) => `${JSON.stringify(value, null, 2)}\n`;
  const report = { runId: "r", text: "}\n{", list: [{ deep: {} }] };
  const foreign = print({ runId: "of another run" });
  const answer = print({ total: 7 });
  // The second case starts the report in the middle of a line. The last one cuts off the closing
  // brace, so the text stays in the output and no report is found.
  const cases: [output: string, stdout: string, report: object | null][] = [
    [print(report), "", report],
    [`${answer}no end${print(report)}}\n{\n}\n`, `${answer}no end}\n{\n}`, report],
    [print(report) + foreign, foreign.trim(), report],
    [foreign, foreign.trim(), null],
    [`{\n{\n${print(report)}{`, "{\n{\n{", report],
    [print(report).slice(0, -3), print(report).slice(0, -3).trim(), null],
  ];
  for (const [output, stdout, found] of cases) {
    const reader = createRunOutputReader(() => {});
    // The reader isn't given a run id here. It takes `r` from this event, and by that id tells the
    // report from the foreign one.
    reader.write(Buffer.from(`${PREFIX}{"type":"workflow_started","runId":"r"}\n${output}`));
    assert.deepEqual(reader.end(), { runId: "r", stdout, report: found }, output);
  }
});

test("a run that prints without end keeps the end of it, and its whole report", () => {
  const reader = createRunOutputReader(() => {}, "r");
  const flood = Buffer.from(`${"x".repeat(999)}\n`.repeat(3000));
  const text = "y".repeat(3_000_000);
  reader.write(flood);
  reader.write(Buffer.from(`${JSON.stringify({ runId: "r", text }, null, 2)}\n`));
  reader.write(flood);
  reader.write(Buffer.from("last"));
  const { stdout, report } = reader.end();
  assert.deepEqual(report, { runId: "r", text });
  assert.match(stdout, /^\[The output was longer\. This is its end\.\]\nx+\n[^]*\nlast$/);
  assert.ok(stdout.length < 1_100_000);
});
