import { median, type Measurement } from "./measurement.ts";
import { STREAMING_PROJECT, timeRunProcess } from "./run-process.ts";

const TRIES = 5;

/** How fast events reach whoever reads the run's output. */
export async function measureEventRate(): Promise<Measurement[]> {
  const rate = await median(TRIES, async () => {
    const times = await timeRunProcess(STREAMING_PROJECT, ["--chunks", "50000"]);
    return (times.events / (times.lastEvent - times.firstEvent)) * 1000;
  });
  return [{ what: "events from workflow to reader", value: rate, unit: "per second" }];
}

/** What a chunk costs on its way through hooks, report and standard output: the same in a long run. */
export async function measureOutputChunks(): Promise<Measurement[]> {
  const costPerChunk = (chunks: number) =>
    median(TRIES, async () => {
      const times = await timeRunProcess(STREAMING_PROJECT, ["--chunks", String(chunks)]);
      return ((times.end - times.firstChunk) / chunks) * 1000;
    });
  const short = await costPerChunk(1000);
  const long = await costPerChunk(10_000);
  return [
    { what: "output chunk, 1,000 in a run", value: short, unit: "µs" },
    { what: "output chunk, 10,000 in a run", value: long, unit: "µs", atMost: short },
  ];
}
