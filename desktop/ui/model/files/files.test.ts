import assert from "node:assert/strict";
import { test } from "node:test";
import { createWorkflowFileSelectionPatch } from "./index.ts";

test("the open file stays, then the remembered one, then the one that tells most", () => {
  const state = {
    selectedWorkflow: "p",
    selectedFilePath: "open",
    selectedFilePathsByWorkflow: { p: "known", "folder:f": "known" },
  };
  const cases: [contextKey: string, paths: string[], selected: string][] = [
    ["p", ["README.md", "known", "open"], "open"],
    ["p", ["README.md", "known"], "known"],
    ["folder:f", ["README.md", "known", "open"], "known"],
    ["folder:g", ["index.ts", "open", "package.json"], "package.json"],
    ["q", ["b", "a"], "b"],
    ["q", [], ""],
  ];
  for (const [contextKey, paths, selected] of cases) {
    const files = paths.map((path) => ({ path }));
    const patch = createWorkflowFileSelectionPatch(state, contextKey, files);
    assert.equal(patch.selectedFilePath, selected, `${contextKey} ${paths}`);
    assert.equal(patch.selectedFilePathsByWorkflow[contextKey], selected || undefined);
  }
});
