import assert from "node:assert/strict";
import { test } from "node:test";
import { createPreload, type DesktopBridge } from "./index.ts";

/** The bridge as a page finds it, over a port that the test answers. */
function installBridge(call: (operation: string, args: unknown[]) => Promise<unknown>) {
  const preload = createPreload({
    operations: ["saveLocalRuntimeSnapshot"],
    events: [],
    platform: "linux",
  });
  const window = {} as { orvantaDesktop: DesktopBridge };
  // The script is the text of a function that takes the port, so it is evaluated to that function
  // first and then called. Its free name window becomes the parameter.
  new Function("window", `return ${preload}`)(window)({ call, startArguments: [] });
  return window.orvantaDesktop;
}

test("of the snapshots of a run the newest is always saved, and few of those before it", async () => {
  const saved: string[] = [];
  // One entry for each call that reached the port, in the order of arrival.
  const answers: PromiseWithResolvers<void>[] = [];
  const bridge = installBridge((_operation, [workflowId, { runRecord }]: any) => {
    saved.push(`${workflowId} ${runRecord.runId} ${runRecord.stdout}`);
    answers.push(Promise.withResolvers());
    return answers.at(-1)!.promise;
  });
  const save = (runId: string, stdout: string) =>
    bridge.saveLocalRuntimeSnapshot("w", { runRecord: { runId, stdout } } as any);

  const calls = ["1", "12", "123", "1234"].map((stdout) => save("a", stdout));
  void save("b", "1");
  assert.deepEqual(saved, ["w a 1", "w b 1"]);
  answers[0]!.reject(new Error("busy"));
  // Lets the pending promise callbacks run before the next look.
  await new Promise(setImmediate);
  assert.deepEqual(saved.slice(2), ["w a 1234"]);
  answers[2]!.resolve();
  await Promise.all(calls);

  const last = save("a", "12345");
  answers[3]!.reject(new Error("no disk"));
  await assert.rejects(last, /no disk/);
});
