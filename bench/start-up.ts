/*
 * Times the way from starting a run process to its first event, and sets it against the start of a
 * Node.js process that does nothing. The tool is built first; then one project is run again and
 * again, and fresh copies of it are run once each. Dividing by the bare start makes the limits
 * less dependent on the speed of the machine.
 */
import { execFileSync } from "node:child_process";
import { cp } from "node:fs/promises";
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { buildTool } from "../scripts/build-tool.ts";
import { median, time, type Measurement } from "./measurement.ts";
import { STREAMING_PROJECT, timeRunProcess } from "./run-process.ts";

const TRIES = 15;

/** From the start of the process to the first event of a small workflow, against bare `node -e 0`. */
export async function measureStartUp(): Promise<Measurement[]> {
  // Before any timing, as the command takes the built tool only while its sources are unchanged.
  await buildTool();
  return withTemporaryFolder(async (directory) => {
    let copies = 0;
    // `copies` grows with each call, so no try meets a folder that has been run before.
    const firstEventOfNewProject = async () => {
      const project = path.join(directory, `project-${(copies += 1)}`);
      await cp(STREAMING_PROJECT, project, { recursive: true });
      return (await timeRunProcess(project)).firstEvent;
    };
    // Not timed: it makes sure that even the first try below finds a project that has been run.
    await timeRunProcess(STREAMING_PROJECT);
    const bare = await median(TRIES, () => time(() => execFileSync(process.execPath, ["-e", "0"])));
    const later = await median(
      TRIES,
      async () => (await timeRunProcess(STREAMING_PROJECT)).firstEvent,
    );
    const first = await median(TRIES, firstEventOfNewProject);
    const unit = "× bare node";
    return [
      { what: "bare `node -e 0`", value: bare, unit: "ms" },
      { what: "first event, project run before", value: later / bare, unit, atMost: 2 },
      { what: "first event, new project", value: first / bare, unit, atMost: 4 },
    ];
  });
}
