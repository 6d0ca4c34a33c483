/*
 * Checks two halves of one rule: when the merged connection gets a new data generation, and what
 * the store drops when the server changes. The first half calls the merge directly with patches,
 * the second goes through setConnection and reads the store afterwards.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { mergeConnectionState, type ConnectionState } from "../../model/connection/index.ts";
import type { ServerWorkflowSummary } from "../../model/projects/index.ts";
import { setConnection, useDesktopStore } from "../index.ts";

test("only a change of server, key or user changes whose data it is", () => {
  const user = { userId: "u", email: "", displayName: "" };
  const current: ConnectionState = {
    mode: "remote",
    serverUrl: "https://h",
    apiKey: "k",
    user,
    dataCacheGeneration: 3,
    status: "connected",
  };
  // From generation 3, padding, trailing slashes, a blank key ID or a generation in the patch
  // itself leave 3, while another owner of the data gives 4.
  const cases: [patch: Partial<ConnectionState>, generation: number][] = [
    [{ status: "error", expiresAt: "2030", user: { ...user, displayName: "Ada" } }, 3],
    [{ serverUrl: " https://h// ", apiKey: "k ", apiKeyId: " " }, 3],
    [{ dataCacheGeneration: 9 }, 3],
    [{ mode: "local" }, 4],
    [{ apiKeyId: "id" }, 4],
    [{ user: undefined, apiKey: "" }, 4],
  ];
  for (const [patch, generation] of cases) {
    assert.equal(mergeConnectionState(current, patch).dataCacheGeneration, generation);
  }
  const project = { id: "p", name: "P" } as ServerWorkflowSummary;
  // Filled beforehand, so that the empty list, false and null below can only come from the new
  // server URL.
  useDesktopStore.setState({ serverWorkflows: [project], loading: true });
  useDesktopStore.setState({ projectAction: { key: "server:p", action: "download-server" } });
  setConnection({ serverUrl: "https://another" });
  const { serverWorkflows, loading, projectAction } = useDesktopStore.getState();
  assert.deepEqual([serverWorkflows, loading, projectAction], [[], false, null]);
});
