/*
 * Checks how the assistant's target is read from a stored value, and which tools a type of project
 * gives it. The tests call pure functions and share no state.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID,
  filterDeveloperAssistantTools,
  readAssistantTarget,
  shouldLoadDeveloperAssistantTool,
} from "./index.ts";

test("the target of a stored run is read with care", () => {
  // A blank folderId counts as absent, so the second row falls back to assistantTargetProjectId,
  // trimmed to "p". The bare string in the third row has no such fallback beside it.
  const targets: [external: unknown, target: object | undefined][] = [
    [{ assistantTarget: { kind: "folder", folderId: " f " } }, { kind: "folder", folderId: "f" }],
    [
      { assistantTarget: { kind: "folder", folderId: " " }, assistantTargetProjectId: " p " },
      { kind: "project", projectId: "p" },
    ],
    [{ assistantTarget: "p" }, undefined],
    [undefined, undefined],
  ];
  for (const [external, target] of targets) assert.deepEqual(readAssistantTarget(external), target);
});

test("only boards can be configured, and unknown tools are never there", () => {
  const configuration = DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID;
  const tools = [{ name: "workflow-kv_kv_store" }, { name: configuration }, { name: "shell" }];
  const listFor = (type?: "kanban" | "workflow") =>
    filterDeveloperAssistantTools(tools, type).map(({ name }) => name);
  assert.deepEqual(listFor("kanban"), ["workflow-kv_kv_store", configuration]);
  assert.deepEqual(listFor("workflow"), ["workflow-kv_kv_store"]);
  // Without a type, as for a folder, only a tool whose registration names no project types stays.
  assert.deepEqual(listFor(), ["workflow-kv_kv_store"]);

  assert.equal(shouldLoadDeveloperAssistantTool(configuration, "kanban", {}), true);
  // The switch wins over a fitting type; the empty policy above leaves the tool on, since only
  // false counts.
  assert.equal(
    shouldLoadDeveloperAssistantTool(configuration, "kanban", { enabled: false }),
    false,
  );
});
