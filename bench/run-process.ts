import { spawn } from "node:child_process";
import { once } from "node:events";
import path from "node:path";
import { createInterface } from "node:readline";
import { ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX as EVENT_PREFIX } from "@orvanta/shared/run-process";

const COMMAND = path.resolve(import.meta.dirname, "../cli/bin/orvanta.js");

export const STREAMING_PROJECT = path.join(import.meta.dirname, "fixtures/streaming");

/** When things happened in a run process, in milliseconds since it was started. */
export interface RunProcessTimes {
  firstEvent: number;
  /** The first chunk that the workflow's output node streamed; 0 when there was none. */
  firstChunk: number;
  lastEvent: number;
  end: number;
  events: number;
}

/** Runs a project as the desktop does, reading every event line. */
export async function timeRunProcess(
  workflowDir: string,
  args: string[] = [],
  env: NodeJS.ProcessEnv = {},
  command = COMMAND,
): Promise<RunProcessTimes> {
  const startedAt = performance.now();
  const child = spawn(process.execPath, [command, "json", workflowDir, "--", ...args], {
    env: { ...process.env, ORVANTA_DESKTOP_RUNTIME_EVENTS: "1", ...env },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const closed = once(child, "close");
  const times = { firstEvent: 0, firstChunk: 0, lastEvent: 0, end: 0, events: 0 };
  for await (const line of createInterface(child.stdout)) {
    if (!line.startsWith(EVENT_PREFIX)) continue;
    times.lastEvent = performance.now() - startedAt;
    times.firstEvent ||= times.lastEvent;
    if (line.startsWith('{"type":"node_chunk"', EVENT_PREFIX.length)) {
      times.firstChunk ||= times.lastEvent;
    }
    times.events += 1;
  }
  const [exitCode] = await closed;
  if (exitCode !== 0) throw new Error(`The run of ${workflowDir} ended with ${exitCode}.`);
  return { ...times, end: performance.now() - startedAt };
}
