import assert from "node:assert/strict";
import { test } from "node:test";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import { createRunOutputReader } from "./run-output.ts";

const PREFIX = "__ORVANTA_RUNTIME_EVENT__";

test("events leave the output as soon as their lines are complete, in pieces of any size", () => {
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
    assert.equal(reader.end(), [1, 3, 4, 5, 6].map((index) => lines[index]).join(""));
    assert.equal(events.at(-1)!.type, "without an end");
  }
});

test("a run that prints without end keeps the end of it, and its whole report", () => {
  const reader = createRunOutputReader(() => {});
  const line = `${"x".repeat(999)}\n`;
  for (let count = 0; count < 3000; count += 1) reader.write(Buffer.from(line));
  reader.write(Buffer.from(`last\n${PREFIX}{"type":"e"}\n{\n${line.repeat(3000)}}`));
  const output = reader.end();
  assert.match(output, /^\[The output was longer\. This is its end\.\]\nx/);
  const report = output.slice(output.indexOf("last\n"));
  assert.equal(report.length, "last\n{\n}".length + 3_000_000);
  assert.ok(output.length < 3_000_000 + 2_100_000);
});
