/*
 * Floods a terminal with the output of `yes` while a workflow runs, once with the terminal in
 * sight and once with another view opened. The page collects in `window.delays` how late the
 * events of the run arrive; the listener is registered once, and both floods read what it gathers.
 * Together with the longest task of the page and the growth of memory this becomes three rows for
 * each flood.
 */
import { setTimeout as pause } from "node:timers/promises";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { STEPS, writeProject } from "./boards.ts";
import type { Measurement } from "./measurement.ts";
import { timeLongestTask } from "./page-time.ts";

const FLOOD_MS = 10_000;
/** The first output has the browser compile the widget, which is no matter of how much there is. */
const WARM_UP_MS = 500;
/**
 * An expression that is spliced into the code evaluated in the page, to compare the focus with it
 * and to set the focus.
 */
const TERMINAL_INPUT = `document.querySelector(".xterm textarea")`;

/** What a program that prints without end costs the rest of the window, in sight and out of it. */
export async function measureTerminalFlood(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open({ env: { SHELL: "/bin/sh" } });
    const folder = `${home.folder}/steps`;
    writeProject(folder, "workflow", { "index.ts": STEPS });
    await page.openProject(folder);
    // `delays` is looked up anew at each event, so this one listener also fills the array that the
    // second flood puts in its place. Registering it per flood would count events twice.
    await page.evaluate(`void orvantaDesktop.onLocalProjectRuntimeEvent(({ event }) => {
      if (event.type === "node_started") delays.push(Date.now() - Date.parse(event.startedAt));
    })`);
    await page.click("Terminal");
    // The command is typed into whatever has the focus, so the terminal must have it first.
    await page.until(`document.activeElement === ${TERMINAL_INPUT}`);
    const shown = await measureFlood(page);
    // Ends the first `yes`; otherwise the second one would be typed into a program that is still
    // printing.
    await page.press("Control+c");
    const hidden = await measureFlood(page, "Info");
    return [
      ...describe("`yes` for 10 s in the terminal", shown),
      ...describe("… out of sight", hidden),
    ];
  } finally {
    await home.close();
  }
}

/**
 * Delay and task in milliseconds, memory in megabytes.
 */
interface Flood {
  eventDelay: number;
  longestTask: number;
  memory: number;
}

/** Beside a run that tells something every few milliseconds. */
async function measureFlood(page: TestPage, viewAbove?: string): Promise<Flood> {
  // The promise of the run is dropped with `void`, so that this answers while the run goes on.
  await page.evaluate(`(async () => {
    window.delays = [];
    const [{ id }] = await orvantaDesktop.listLocalProjects();
    void orvantaDesktop.runLocalProject(id, [], { requestId: crypto.randomUUID() });
  })()`);
  // Only once events are flowing is the memory read that the growth is counted from.
  await page.until("delays.length > 10");
  const before = await readMemory(page);
  await page.evaluate(`${TERMINAL_INPUT}.focus()`);
  await page.window.command("Input.insertText", { text: "yes" });
  await page.press("Enter");
  // The view changes after `yes` has started, so the output goes on behind it.
  if (viewAbove) {
    await page.click(viewAbove);
    await page.shows("README preview");
  }
  await pause(WARM_UP_MS);
  // Drops the delays of the warm-up, but keeps the array that the listener pushes to.
  await page.evaluate("void (delays.length = 0)");
  const longestTask = await timeLongestTask(page, FLOOD_MS);
  const delays = (await page.evaluate("delays.toSorted((a, b) => a - b)")) as number[];
  // With 1000 delays this is index 990, so that nine larger ones are left out; with 50 it is index
  // 49, the largest. At least one event has to have arrived.
  const eventDelay = delays[Math.floor(delays.length * 0.99)]!;
  return { eventDelay, longestTask, memory: (await readMemory(page)) - before };
}

function describe(what: string, { eventDelay, longestTask, memory }: Flood): Measurement[] {
  return [
    {
      what: `${what}: 99 of 100 events of a run arrive within`,
      value: eventDelay,
      unit: "ms",
      atMost: 50,
    },
    { what: "… longest task of the page", value: longestTask, unit: "ms", atMost: 50 },
    { what: "… growth of page and host", value: memory, unit: "MB", atMost: 50 },
  ];
}

/**
 * Garbage is collected first, so that the heap of the page counts only what is still held. Added
 * to it is the resident memory of this very process, in units of 1,048,576 bytes.
 */
async function readMemory({ window }: TestPage): Promise<number> {
  await window.command("HeapProfiler.collectGarbage");
  const { usedSize } = (await window.command("Runtime.getHeapUsage")) as { usedSize: number };
  return (usedSize + process.memoryUsage().rss) / 1024 ** 2;
}
