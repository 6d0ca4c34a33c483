/*
 * Checks the wording of activities from the outside, through resolveOpenCodeOutputPresentation
 * alone. The helper tell builds an item from a short kind and its content; the tables then compare
 * the title, and a later test compares the sections. The last test covers items that must give no
 * presentation at all.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { WorkflowOutputItem } from "../../../model/output/index.ts";
import type { OpenCodeOutputPresentation } from "../presentation/index.ts";
import { resolveOpenCodeOutputPresentation } from "./resolve-presentation.ts";

// The expected texts below are English literals, so the language has to be set before a test
// resolves its first item.
initI18n({ preference: "en" });

function tell(
  kind: string,
  content: object,
  { status = "success", title = "" } = {},
): OpenCodeOutputPresentation {
  const [type, partType] = kind.split(":");
  const metadata = { kind: `opencode-${type}`, partType, status };
  const item = { id: "1", title, content, metadata } as unknown as WorkflowOutputItem;
  return resolveOpenCodeOutputPresentation(item)!;
}

test("every activity is told on one line, by how it goes", () => {
  const todos = ["completed", "in_progress", "pending"].map((status) => ({
    content: status,
    status,
  }));
  const done = todos.map((todo) => ({ ...todo, status: "completed" }));
  // The second file has no counts and adds zero; the third has no name, so its 9 must not show up
  // in the totals.
  const files = [{ file: "a", additions: 3, deletions: 1 }, { file: "b" }, { additions: 9 }];
  // The scheme is in capitals to show that its case does not matter; the encoded content must not
  // end up in the title.
  const data = { uri: "DATA:image/png;base64,AA" };
  // The reasoning times test the borders of the format: 0.4 ms is raised to 1ms, 9999 ms is still
  // below ten seconds and prints as 10.0s, 10400 ms is above and prints as 10s, and an end before
  // the start gives no time.
  const cases: [kind: string, content: object, title: string, status?: string][] = [
    ["part:reasoning", { startedAt: 0, endedAt: 0.4 }, "Thought for 1ms"],
    ["part:reasoning", { startedAt: 0, endedAt: 9999 }, "Thought for 10.0s"],
    ["part:reasoning", { startedAt: 0, endedAt: 10400 }, "Thought for 10s"],
    ["part:reasoning", { startedAt: 2, endedAt: 1 }, "Finished reasoning"],
    ["todo", { todos }, "Working on in_progress (1/3)", "running"],
    ["todo", { todos, active: false }, "Working through tasks (1/3)", "running"],
    ["todo", { todos }, "Task list failed (1/3)", "failed"],
    ["todo", { todos: done }, "Completed 3 tasks"],
    ["part:patch", { files: ["a"] }, "Updated 1 file"],
    ["part:patch", {}, "Failed to update files", "failed"],
    ["diff", { files }, "Changed 2 files (+3 -1)"],
    ["diff", {}, "Changed 0 files"],
    ["part:agent", {}, "Using OpenCode agent"],
    ["part:subtask", { description: "Look\n around" }, "Delegating Look around", "running"],
    ["retry", { attempt: 2, maxAttempts: 5 }, "Retrying request (2/5)", "running"],
    ["stream-recovery", { attempt: 1 }, "Recovered interrupted response (attempt 1)"],
    ["part:compaction", {}, "Compacted context"],
    ["part:file", { source: data }, "Attached attachment"],
    ["error", {}, "OpenCode request failed"],
  ];
  for (const [kind, content, title, status] of cases) {
    assert.equal(tell(kind, content, { status }).title, title);
  }
});

test("a tool is told by its family and what it works on", () => {
  // Several rows fix the matching rules: "reader" must not pass for "read", "my_kv_store_read"
  // counts as a file read because of its ending, and "constructor" must be treated as an unknown
  // tool.
  const cases: [tool: string, input: object, title: string, status?: string][] = [
    ["bash", { command: "npm  test\n--all" }, "Running command: npm test --all", "running"],
    ["bash", { command: "npm test" }, "Command failed: npm test", "failed"],
    ["Read", { filePath: " ", path: "src/a.ts" }, "Read src/a.ts"],
    ["reader", {}, "Reader"],
    ["web-search", { query: "rye" }, "Searched the web for rye"],
    ["docs_web-search", { query: "rye" }, "Searched for rye"],
    ["grep", { pattern: " ", query: "rye", path: "src" }, "Searched for rye in src"],
    ["todo.read", {}, "Updated task list"],
    ["my_kv_store_read", { path: "a" }, "Read a"],
    ["my_kv_store", { action: "set", scope: "run", key: "k" }, "Updated KV value: run k"],
    ["knowledge_documents", { action: "SEARCH", query: "rye" }, "Searched knowledge for rye"],
    ["knowledge_documents", {}, "Listed knowledge documents"],
    ["task", { description: "Look" }, "Completed subtask: Look"],
    ["mcp__docs__listPages", {}, "Docs list Pages"],
    ["--", {}, "Tool activity"],
    ["constructor", {}, "Constructor"],
  ];
  for (const [tool, input, title, status] of cases) {
    assert.equal(tell("part:tool", { tool, input }, { status }).title, title);
  }
  // No family knows "x", so the given title is used, without its status prefix in whatever case
  // and spacing.
  const { title } = tell("part:tool", { tool: "x" }, { title: "Running TOOL:  deploy" });
  assert.equal(title, "deploy");
});

test("only what a user wants to read stands below", () => {
  // Flattens each section for comparison: a list entry shrinks to its status, or else its meta, or
  // else its label.
  const sections = (kind: string, content: object, status?: string) =>
    tell(kind, content, { status }).sections.map((section) =>
      section.type === "list"
        ? [
            section.label,
            ...section.items.map(({ label, status: state, meta }) => state ?? meta ?? label),
          ]
        : [section.label, section.value],
    );
  // The string is dropped as it is no record, the second entry shows its mime type and the third
  // its filename. The blank rawInput must give no section, whereas the null output must give one.
  const attachments = ["no record", { mime: "a/b" }, { filename: "c" }];
  assert.deepEqual(sections("part:tool", { input: {}, rawInput: " ", output: null, attachments }), [
    ["Result", null],
    ["Files", "a/b", "c"],
  ]);
  // With the whole list failed, the task in progress turns to failed, the one without a status
  // stays pending, and the one without content disappears.
  const todos = [{ content: "a", status: "in_progress" }, { content: "b" }, { status: "pending" }];
  assert.deepEqual(sections("todo", { todos }, "failed"), [["Tasks", "failed", "pending"]]);

  // The rows follow the shapes an error can take, from nothing at all to a record without a known
  // field, which is printed as JSON.
  const errors: [error: unknown, text: string][] = [
    [undefined, "Unknown OpenCode error"],
    ["plain", "plain"],
    [{ name: "ApiError", data: { message: "inner" } }, "inner"],
    [{ error: { message: "cause" } }, "cause"],
    [{ name: "ApiError" }, "ApiError"],
    [{ code: 7 }, '{\n  "code": 7\n}'],
  ];
  for (const [error, text] of errors) {
    assert.deepEqual(sections("error", { error }), [["Error", text]]);
  }
});

// "constructor" is inherited by plain objects, so it guards the own-key check in the lookup;
// "opencode-tool" is no known kind, since tools come as parts.
test("other items have no presentation", () => {
  assert.equal(tell("part:step-start", {}), undefined);
  assert.equal(tell("part:constructor", {}), undefined);
  assert.equal(tell("tool", {}), undefined);
});
