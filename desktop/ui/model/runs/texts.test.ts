/*
 * Checks the texts that are made from a run: labels, token counts, error messages, the diagnostic
 * of a failed run and the content to copy. The language is state shared by the whole module, set
 * to English at the start; the test of token counts changes it and must set it back, as later
 * expectations are English. `failed` is one report without output that two tests read and none
 * changes.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { readReportErrMessage, readWorkflowErrorMessage } from "@orvanta/shared/live-runs";
import {
  createFallbackLocalRunReport,
  createLiveLocalRunRecord,
  formatRunStatusLabel,
  formatTokenUsageCompact,
  formatTokenUsageDetails,
  getRunStatusTone,
  readCopyableRunContent,
  readRunDiagnosticMarkdown,
} from "./index.ts";

initI18n({ preference: "en" });

const startedAt = "2026-01-01T00:00:00.000Z";
const failed = createFallbackLocalRunReport({
  workflowName: "W",
  exitCode: 1,
  stdout: "",
  stderr: " no such file\n",
  startedAt,
  endedAt: startedAt,
});

test("an unknown status is shown as it is", () => {
  const labels = ["timed_out", "queued", undefined].map((status) => formatRunStatusLabel(status));
  assert.deepEqual(labels, ["Timed out", "queued", "Unknown status"]);
  // "constructor" is a name that every plain object inherits, so a careless lookup in a table
  // would find something; it must read as unknown.
  assert.deepEqual(["aborted", "constructor"].map(getRunStatusTone), ["danger", "muted"]);
});

test("token counts read the same in every language", () => {
  initI18n({ preference: "zh-CN" });
  // 2500.7 is cut to 2,500, where rounding would give 2,501. The negative count and NaN both read
  // as 0.
  const usage = {
    totalTokens: 2500.7,
    inputTokens: 12,
    outputTokens: -3,
    reasoningTokens: NaN,
    cachedInputTokens: 0,
    cacheCreationTokens: 1,
    calls: 1234567,
  };
  assert.equal(formatTokenUsageCompact(usage), "2,500 tokens");
  assert.equal(
    formatTokenUsageDetails(usage),
    "total 2,500 | input 12 | output 0 | reasoning 0 | cached 0 | cache creation 1 | calls 1,234,567",
  );
  initI18n({ preference: "en" });
});

test("a failure is told by its innermost cause", () => {
  const cause = { message: "inner", statusCode: 502, url: "U" };
  // The inner message wins, with its status and address added. A cause without a message leaves
  // the outer one, trimmed and without the status. An empty `errMessage` gives way to `error`, and
  // a bare number tells nothing.
  const errors = [
    { message: "outer", cause },
    { message: " outer ", cause: { statusCode: 502 } },
    { errMessage: "", error: "plain" },
    5,
  ];
  assert.deepEqual(errors.map(readWorkflowErrorMessage), [
    "inner (status 502, U)",
    "outer",
    "plain",
    undefined,
  ]);
  assert.equal(readReportErrMessage(failed), "no such file");
});

test("a run that failed without output shows what its process said", () => {
  // The empty `stdout` gets no block, and the missing directory and command get no line.
  const expected = [
    "Workflow execution failed.",
    "",
    "- exitCode: 1",
    "",
    "stderr:",
    "```text",
    "no such file",
    "```",
  ];
  assert.equal(readRunDiagnosticMarkdown(failed), expected.join("\n"));
  // An item counts as output even when its content is null, so the diagnostic is not shown.
  const items = [{ id: "a", title: "A", content: null }];
  const output = { errCode: 0, errMessage: "", items };
  const outputs = [{ order: 1, nodeOrder: 1, nodeName: "output", output }];
  assert.equal(readRunDiagnosticMarkdown({ ...failed, outputs }), "");
});

test("what a run has shown is copied as a text, unless some of it is none", () => {
  const run = createLiveLocalRunRecord({ runId: "r", workflowName: "W", startedAt });
  const copy = (...items: object[]) => {
    const shown = items.map((item, id) => ({ id: `${id}`, title: "Output", ...item })) as never;
    return readCopyableRunContent(run, { items: shown });
  };
  // A step of the assistant is known by a record as content together with this kind of metadata.
  // It is left out of copied text.
  const file = { content: { tool: "read" }, metadata: { kind: "opencode-part" } };
  assert.equal(readCopyableRunContent(run), "");
  assert.equal(readCopyableRunContent(run, { outputMarkdown: " # Hi " }), "# Hi");
  assert.equal(
    copy({ content: "Dear Ann," }, file, { title: "P. S.", content: "Bye" }),
    "Dear Ann,\n\nP. S.\n\nBye",
  );
  // Where only steps are left, or some content is a list, the whole result is copied as JSON, and
  // this includes the steps.
  for (const items of [[file], [{ content: "Dear Ann," }, { content: ["Bye"] }]]) {
    assert.equal(JSON.parse(copy(...items)).items.length, items.length);
  }
});

test("a picture is copied by its label, and by its letters only where nothing else would be left", () => {
  // Ten million characters with line breaks between them: a pattern that backtracks or recurses
  // over the address would fail or take very long here.
  const letters = "QUJD\n".repeat(2_000_000);
  const address = `data:image/svg+xml;base64,${letters}`;
  // `encodeURIComponent` leaves round brackets as they are, so the address itself contains pairs
  // of them and does not end at the first closing one.
  const chart = encodeURIComponent(`<svg>${"<g transform='scale(2)'/>".repeat(300_000)}</svg>\n`);
  const writtenOut = `data:image/svg+xml;utf8,${chart}`;
  const table = "| m | s |\n| - | - |";
  // A case without a second entry must come back unchanged but for trimming: a lone picture
  // without a label, a linked picture, one inside a code fence, and two that are never closed.
  for (const [outputMarkdown, expected] of [
    [`![Speed [m/s]](${address})\n\n${table}`, `Speed [m/s]\n\n${table}`],
    [`Here:\n\n![](${address})\n\n${table}\n\n![](${address} "Speed")`, `Here:\n\n${table}`],
    [`Here:\n![](${address})\n\n${table}`, `Here:\n\n\n${table}`],
    [`A ![b](${address}) and a ![c](${address} "C")`, "A b and a c"],
    [`(![b](${writtenOut}))![c](${writtenOut} "C")`, "(b)c"],
    [`![b](${address})`, "b"],
    [`![](${address})`],
    [`![b](https://example.com/b.png)`],
    [`~~~\n![b](${address})\n~~~`],
    [`![b](${address}`],
    [`![${letters}`],
  ] as const) {
    const copied = readCopyableRunContent(null, { outputMarkdown });
    // Compared by hand and reported by the first 100 characters, as a failed `assert.equal` would
    // try to print millions.
    assert.ok(copied === (expected ?? outputMarkdown.trim()), copied.slice(0, 100));
  }
});
