/*
 * Checks which stored policy map a run reads and how that map is then filtered. One shared source
 * holds maps for a project, for two versions of an entrypoint and for two conversations. Each row
 * of a table overrides part of the same run and names the map that must come out.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  createWorkflowEntrypointScopeKey,
  type WorkflowStructureResult,
} from "../projects/index.ts";
import { readWorkflowToolPermissionPolicies } from "./index.ts";

test("a run's tools may do what was chosen for its conversation, its entrypoint or its project", () => {
  const tool = (name: string) => ({ name, label: name, description: "" });
  const allow = (name: string) => ({ [name]: { enabled: true } });
  const structure = {
    workflowId: "w",
    resolvedTarget: "v1",
    structure: {
      tools: [tool("read")],
      entrypoints: [{ id: "ask", tools: [tool("search")] }],
    },
  } as unknown as WorkflowStructureResult;
  // The same three names are stored for the project and for its v1 entrypoint, so a differing
  // result can only come from the filter by declared tools. Neither tool list declares "gone".
  const all = { ...allow("read"), ...allow("search"), ...allow("gone") };
  const source = {
    structure,
    toolPermissionPolicies: {
      w: all,
      [createWorkflowEntrypointScopeKey("w", "v1", "ask")]: all,
      [createWorkflowEntrypointScopeKey("w", "v2", "ask")]: allow("gone"),
    },
    workflowConversations: {
      w: { sessions: [{ conversationId: "c", toolPermissionPolicies: allow("read") }] },
      beside: { sessions: [{ conversationId: "c", toolPermissionPolicies: allow("own") }] },
    } as any,
  };
  const runs: [Partial<Parameters<typeof readWorkflowToolPermissionPolicies>[1]>, object][] = [
    [{}, allow("read")],
    [{ entrypointId: "ask" }, allow("search")],
    // Which tools another version declares isn't known.
    [{ entrypointId: "ask", resolvedTarget: "v2" }, allow("gone")],
    [{ conversationId: "c" }, allow("read")],
    [{ conversationId: "c", entrypointId: "ask" }, {}],
    [{ conversationId: "new" }, {}],
    // It is not the open project, whose tools are known.
    [{ workflowId: "beside", conversationId: "c" }, allow("own")],
  ];
  // With a conversation and "ask", the stored "read" meets a list that declares only "search", so
  // nothing is left.
  for (const [run, expected] of runs) {
    const policies = readWorkflowToolPermissionPolicies(source, { workflowId: "w", ...run });
    assert.deepEqual(policies, expected, JSON.stringify(run));
  }
});
