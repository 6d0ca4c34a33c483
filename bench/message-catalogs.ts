/*
 * Starts a small program in a new process for each reading and picks one of the times that it
 * prints as JSON. The first of these serves as the yardstick: loading may take a tenth of it.
 */
import { execFileSync } from "node:child_process";
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 25;
const PROGRAM = path.join(import.meta.dirname, "fixtures/first-text.ts");

/** What both languages cost every command as it starts, and one that shows a text. */
export async function measureMessageCatalogs(): Promise<Measurement[]> {
  return withTemporaryFolder(async (cache) => {
    const env = { ...process.env, NODE_COMPILE_CACHE: cache };
    // Every reading is a process of its own, so the three medians come from different runs.
    const readTime = (index: number) => async () => {
      const times = JSON.parse(
        execFileSync(process.execPath, [PROGRAM], { env, encoding: "utf8" }),
      );
      return times[index] as number;
    };
    // Fills the empty compile cache; its figure is dropped, since later starts find the code
    // compiled.
    await readTime(0)();
    const ready = await median(TRIES, readTime(0));
    const loading = await median(TRIES, readTime(1));
    const firstText = await median(TRIES, readTime(2));
    return [
      { what: "message catalogs, no text shown", value: loading, unit: "ms", atMost: ready / 10 },
      { what: "first text shown", value: firstText, unit: "ms" },
    ];
  });
}
