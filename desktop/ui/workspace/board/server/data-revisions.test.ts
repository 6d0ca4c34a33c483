/*
 * Plays five scripted streams to followDataRevisions under a mocked timer and compares what it
 * tells with a list. The first run uses up four of them, the second run the last.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { apiClient, type KanbanRevisionCallbacks } from "../../../server/index.ts";
import { followDataRevisions } from "./data-revisions.ts";

const tea = (revision: string) => ({ sourceId: "tea", revision });
const snapshot = (revision: string, resolvedTarget = "1.0.0") => ({
  resolvedTarget,
  revisions: [tea(revision), { sourceId: "milk", revision: "1" }],
});

test("a board follows its data over one stream after the other, until the server ends that", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const streams: ((callbacks: Required<KanbanRevisionCallbacks>) => void)[] = [
    ({ onSnapshot, onRevision }) => {
      onSnapshot(snapshot("1"));
      onRevision(tea("2"));
    },
    () => {
      throw new Error("Nobody answers.");
    },
    ({ onSnapshot }) => onSnapshot(snapshot("3")),
    ({ onUnavailable, onRevision }) => {
      // The server ends it here, so tea 4 must not be told.
      onUnavailable();
      onRevision(tea("4"));
    },
    ({ onSnapshot }) => onSnapshot(snapshot("5", "1.1.0")),
  ];
  // The third argument holds the callbacks. Being async, this turns the throw of the second stream
  // into a rejection.
  t.mock.method(apiClient, "streamKanbanDataSourceRevisions", async (...args: any[]) =>
    streams.shift()!(args[2]),
  );
  const told: string[] = [];
  const follow = async () => {
    let isOver = false;
    const { signal } = new AbortController();
    const end = followDataRevisions(
      "board",
      "1.0.0",
      ({ revisions, dataSourceWarning }) => {
        const known = revisions.map(({ sourceId, revision }) => sourceId + revision);
        // A missing warning joins as empty text, hence the space at the end of "tea1 milk1 ".
        told.push([...known, dataSourceWarning?.key.replace("kanbanRevision", "")].join(" "));
      },
      signal,
    ).then(() => (isOver = true));
    // Each tick covers one reconnect pause. setImmediate is not mocked and lets the promises
    // settle before the next tick.
    while (!isOver) {
      t.mock.timers.tick(1500);
      await new Promise((resolve) => setImmediate(resolve));
    }
    await end;
    return told.splice(0);
  };

  assert.deepEqual(await follow(), [
    "",
    "tea1 milk1 ",
    "milk1 tea2 ",
    "milk1 tea2 SubscriptionInterrupted",
    "tea3 milk1 ",
    "tea3 milk1 SubscriptionUnavailable",
  ]);
  assert.deepEqual(await follow(), ["", "TargetChangedReconnect"]);
});
