/** What a project's own code costs while somebody types into its form: each question starts a process. */
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { loadWorkflows, resolveParams } from "../desktop/ui/store/index.ts";
import { ParamResolution } from "../desktop/ui/workspace/input/resolver/param-resolution.ts";
import { asInTest, type Measurement } from "./measurement.ts";

const KEY_STROKES = 30;

/** Whoever types fast never pauses long enough for a question; whoever looks for each key always does. */
const FAST_MS = 120;
/**
 * Also how long `type` waits after the last letter, in the fast round as well, so that a question
 * put off until a pause can still be asked.
 */
const SLOW_MS = 350;

/** Thinks for longer than anybody waits, and notes how many of its kind live at that moment. */
const SLOW_RESOLVER = `
import { appendFileSync, readFileSync } from "node:fs";
const main = workflow.defineWorkflow({ name: "main", run: async () => ({ errCode: 0, errMessage: "" }) });
const isAlive = (pid: string) => {
  try { return process.kill(Number(pid), 0); } catch { return false; }
};
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "main",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "main", title: "Main", workflow: main, createInput: () => ({}),
      params: [{ name: "city", flag: "--city" }],
      resolveParams: async ({ trigger }) => {
        appendFileSync("pids.txt", process.pid + "\\n");
        const pids = readFileSync("pids.txt", "utf8").trim().split("\\n");
        appendFileSync("alive.txt", pids.filter(isAlive).length + "\\n");
        if (trigger.kind !== "init") await new Promise((resolve) => setTimeout(resolve, 3000));
        return { params: {} };
      },
    }),
  ],
});`;

/**
 * Types the same text twice into one project, first fast and then slowly. The resolver leaves its
 * notes in the project's folder, and nothing clears them between the rounds.
 */
export async function measureParamResolver(): Promise<Measurement[]> {
  return asInTest(async (t) => {
    const store = await startTestStore(t);
    const { folderPath } = await openNewProject(store.application, "");
    // Takes the place of the new project's own code, and has to be there before the projects are
    // loaded.
    await writeFile(path.join(folderPath, "index.ts"), SLOW_RESOLVER);
    await loadWorkflows();
    // Counts from the start of the store, so the fast round's figure has to be read before the
    // slow one adds to it.
    const countQuestions = () =>
      store.calls.filter((name) => name === "resolveLocalProjectParams").length;
    await type(FAST_MS);
    const fastQuestions = countQuestions();
    await type(SLOW_MS);
    const alive = (await readFile(path.join(folderPath, "alive.txt"), "utf8")).trim().split("\n");
    return [
      {
        what: `resolver processes for ${KEY_STROKES} fast key strokes`,
        value: fastQuestions,
        unit: "",
        atMost: 2,
      },
      {
        what: "… for as many slow ones, alive at once",
        value: Math.max(...alive.map(Number)),
        unit: "",
        atMost: 2,
      },
    ];
  });
}

/**
 * Plays the form without a window: a resolution of its own for each round, told of every letter as
 * the form would tell it.
 */
async function type(keyMs: number): Promise<void> {
  const resolution = new ParamResolution();
  // Passes the whole state of the form each time. An empty text gives no arguments, "xx" gives
  // --city xx.
  const show = (draftText: string) =>
    resolution.update({
      args: draftText ? ["--city", draftText] : [],
      draftText,
      inputMode: "form",
      signature: "",
      onResolveParams: (request, options) =>
        resolveParams({ entrypointId: "main", ...request }, options),
      onApplyResult: () => false,
    });
  show("");
  // The first question is answered without the resolver's 3 seconds. Waiting for it keeps the
  // start of the form apart from the typing.
  while (resolution.store.getState().loading) await pause(10);
  for (let length = 1; length <= KEY_STROKES; length += 1) {
    resolution.notifyParamChange("city");
    show("x".repeat(length));
    await pause(keyMs);
  }
  await pause(SLOW_MS);
  // Closed while a slow answer may still be on its way, as the resolver thinks for 3 seconds and
  // the wait above is much shorter.
  resolution.close();
}
