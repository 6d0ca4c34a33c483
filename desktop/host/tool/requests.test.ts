/*
 * Drives `ToolRequests` without any process: the work is a promise that the test resolves, which
 * fixes the order in which requests begin, are cancelled and end.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { ToolRequests, type ToolRequest } from "./requests.ts";

/** Starts a request that ends when the test says so. */
function open(requests: ToolRequests, id?: string) {
  const { promise, resolve } = Promise.withResolvers<void>();
  let request!: ToolRequest;
  // `run` calls the work before it returns, so `request` is set when the object below is built.
  const ended = requests.run(id, (opened) => {
    request = opened;
    return promise;
  });
  return {
    request,
    isCancelled: () => request.signal.aborted,
    async end() {
      resolve();
      await ended;
    },
  };
}

test("a request is cancelled by its id, while it lasts", async () => {
  const requests = new ToolRequests();
  // Ids are trimmed, so this is "a" as well, and the second request cancels it because it has no
  // process yet.
  const first = open(requests, " a ");
  const second = open(requests, "a");
  assert.deepEqual([first.isCancelled(), second.isCancelled()], [true, false]);
  second.request.hasProcess = true;
  const third = open(requests, "a");
  assert.equal(second.isCancelled(), false);

  // The end of one leaves the others that share its id within reach.
  await second.end();
  const nameless = open(requests);
  assert.deepEqual(requests.cancelOrvantaCli("a"), { cancelled: true });
  assert.equal(third.isCancelled(), true);
  for (const id of ["a", "", "b"]) {
    assert.deepEqual(requests.cancelOrvantaCli(id), { cancelled: false });
  }
  assert.equal(nameless.isCancelled(), false);

  let allEnded = false;
  const all = requests.cancelAllOrvantaCli().then(() => (allEnded = true));
  assert.equal(nameless.isCancelled(), true);
  // Opened after `cancelAllOrvantaCli` has taken its list, this one is cancelled at once but not
  // waited for: `all` settles although it never ends.
  assert.equal(open(requests, "late").isCancelled(), true);
  await Promise.all([first.end(), third.end()]);
  assert.equal(allEnded, false);
  await nameless.end();
  await all;
});
