import assert from "node:assert/strict";
import { test } from "node:test";
import { buildRouteHash, parseDesktopRoute } from "./index.ts";

test("an address is read generously and written in one form", () => {
  const cases: [address: string, written: string][] = [
    ["", "#/home"],
    ["#", "#/home"],
    ["#home", "#/home"],
    ["#/Settings", "#/home"],
    ["#/settings/", "#/home"],
    ["#/setting", "#/settings"],
    ["#  /settings ", "#/settings"],
    ["#/workspace/folder/a%20b", "#/workspace/folder/a%20b"],
    ["#/workspace/folder/a/b", "#/home"],
    ["#/workspace/folder", "#/workspace/local/folder"],
    ["#/workspace/server", "#/workspace/local/server"],
    ["#/workspace/a%2fb", "#/workspace/local/a%2Fb"],
    ["#/workspace/local/a%2Fb", "#/workspace/local/a%2Fb"],
    ["#/workspace/local/%E0%A4%A", "#/workspace/local/%25E0%25A4%25A"],
    ["#/workspace/local/a+b", "#/workspace/local/a%2Bb"],
    ["#/workspace/local/a/", "#/home"],
    ["#/workspace/cloud/a", "#/home"],
    ["#/workspace/server/p/runs/r", "#/workspace/server/p/runs/r"],
    ["#/workspace/local/p/conversations/c", "#/home"],
    ["#/workspace/local/p/conversations/c/runs/r", "#/workspace/local/p/conversations/c/runs/r"],
  ];
  for (const [address, written] of cases) {
    assert.equal(buildRouteHash(parseDesktopRoute(address)), written, address);
  }
  assert.deepEqual(parseDesktopRoute("#/workspace/local/a%2Fb/conversations/c/runs/r"), {
    view: "workspace",
    source: "local",
    projectId: "a/b",
    conversationId: "c",
    runId: "r",
  });
});
