import { execFile } from "node:child_process";
import path from "node:path";
import { promisify } from "node:util";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  listLocalWorkflowKVEntries,
} from "orvanta/stores";
import { median, time, type Measurement } from "./measurement.ts";

const TRIES = 300;
const FEW = 100;
const PROCESSES = 8;
const COUNTING_PROGRAM = path.join(import.meta.dirname, "fixtures/counting.ts");

/** What it costs to write one value when few are stored and when many, and to list them after it. */
export async function measureKeyValueWrites(): Promise<Measurement[]> {
  return withTemporaryFolder(async (directory) => {
    const few = await measureStore(path.join(directory, "few"), FEW);
    const many = await measureStore(path.join(directory, "many"), 10_000);
    return [
      { what: `value written, ${FEW} stored`, value: few.write, unit: "ms" },
      {
        what: "value written, 10,000 stored",
        value: many.write / few.write,
        unit: `× with ${FEW}`,
        atMost: 2,
      },
      { what: "values listed after a write, 10,000 stored", value: many.list, unit: "ms" },
    ];
  });
}

async function measureStore(rootDir: string, entries: number) {
  const store = createLocalWorkflowKVStore({ rootDir });
  const { workflow } = createWorkflowKVContext({ store, workflowName: "bench" });
  await workflow.withLock!(async () => {
    for (let key = 0; key < entries; key += 1) await workflow.setValue(String(key), "a value");
  });
  await listLocalWorkflowKVEntries({ rootDir });
  let writes = 0;
  // The same keys in both stores, because a file that was just replaced is slower to replace again.
  const write = () => workflow.setValue(String((writes += 1) % FEW), "another value");
  return {
    write: await median(TRIES, () => time(write)),
    list: await median(9, async () => {
      await write();
      return time(() => listLocalWorkflowKVEntries({ rootDir }));
    }),
  };
}

/** Runs that keep counting in one store, as fast as they can: how much they do, and how long one waits. */
export async function measureKeyValueProcesses(): Promise<Measurement[]> {
  return withTemporaryFolder(async (rootDir) => {
    const startAt = String(Date.now() + 1500);
    const runs = await Promise.all(
      Array.from({ length: PROCESSES }, async () => {
        const args = [COUNTING_PROGRAM, rootDir, startAt];
        const { stdout } = await promisify(execFile)(process.execPath, args);
        return JSON.parse(stdout) as { updatesPerSecond: number; longestWait: number };
      }),
    );
    const rates = runs.map(({ updatesPerSecond }) => updatesPerSecond);
    const total = rates.reduce((sum, rate) => sum + rate, 0);
    const who = `${PROCESSES} processes count in one store`;
    return [
      { what: `${who}: all`, value: total, unit: "updates per second" },
      { what: `${who}: the slowest`, value: Math.min(...rates), unit: "updates per second" },
      {
        what: `${who}: longest wait`,
        value: Math.max(...runs.map(({ longestWait }) => longestWait)),
        unit: "ms",
        // A tenth of what makes an operation give up.
        atMost: 3000,
      },
    ];
  });
}
