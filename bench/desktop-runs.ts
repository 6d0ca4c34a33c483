/*
 * Compares the first event of a run in the application's page with that of a run in a terminal,
 * and reports how long the host stands still under many events and much output. The application's
 * part runs in a child process that prints its findings as JSON. The terminal's part follows when
 * that has ended, so the two don't slow each other. Page and tool are built before either.
 */
import { execFile } from "node:child_process";
import path from "node:path";
import { promisify } from "node:util";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { buildPage } from "../scripts/build-page.ts";
import { buildTool } from "../scripts/build-tool.ts";
import type { DesktopRuns } from "./fixtures/desktop-runs.ts";
import { median, type Measurement } from "./measurement.ts";
import { STREAMING_PROJECT, timeRunProcess } from "./run-process.ts";

const TRIES = 15;
const BUILT_TOOL = path.join(import.meta.dirname, "../cli/out/index.js");

/** What the application adds to a run that its page asks for and follows. */
export async function measureDesktopRuns(): Promise<Measurement[]> {
  await Promise.all([buildPage(), buildTool()]);
  const { starts, burst, longestAnswer } = await runInApplication();
  if (!burst.inOrder) throw new Error("Events lost their order.");
  const firstInTerminal = await median(TRIES, async () => {
    return (await timeRunProcess(STREAMING_PROJECT, [], {}, BUILT_TOOL)).firstEvent;
  });
  const times = starts.map(({ firstEvent }) => firstEvent).values();
  // Hands median the times already taken, one a call. The program gets TRIES as an argument, so
  // that there are enough of them: a missing one would be undefined.
  const firstInPage = await median(TRIES, async () => times.next().value!);
  return [
    { what: "first event of a run in a terminal", value: firstInTerminal, unit: "ms" },
    { what: "… in the page", value: firstInPage / firstInTerminal, unit: "×", atMost: 1.5 },
    {
      what: `longest pause of the host while ${burst.events} events arrive`,
      value: burst.longestPause,
      unit: "ms",
    },
    {
      what: "longest wait for the host while a run prints 150 MB and ends",
      value: longestAnswer,
      unit: "ms",
      atMost: 50,
    },
  ];
}

async function runInApplication(): Promise<DesktopRuns> {
  return withTemporaryFolder(async (folder) => {
    const program = path.join(import.meta.dirname, "fixtures", "desktop-runs.ts");
    const env = { ...process.env, ORVANTA_DESKTOP_USER_DATA_DIR: path.join(folder, "data") };
    const args = [program, String(TRIES), folder];
    const { stdout } = await promisify(execFile)(process.execPath, args, { env });
    // The program may print nothing but the JSON.
    return JSON.parse(stdout);
  });
}
