/** What the host's one thread spends in its store, while the page waits for it. */
import { DatabaseSync } from "node:sqlite";
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { LocalDesktopStore } from "../desktop/host/store/index.ts";
import { median, time, type Measurement } from "./measurement.ts";

const TRIES = 9;
export const KILOBYTE_OF_TEXT = "A line of an answer with a few words in it.\n"
  .repeat(23)
  .slice(0, 1000);

/** The history reads no logs: they can be far longer than all the rest. */
export async function measureRunHistory(): Promise<Measurement[]> {
  return withStore(async (store) => {
    const storeRuns = (workflowId: string, stdout: string) => {
      for (let run = 0; run < 20; run += 1) {
        store.upsertLocalRunRecord(workflowId, { runId: `run-${run}`, status: "success", stdout });
      }
    };
    storeRuns("quiet", "");
    storeRuns("noisy", KILOBYTE_OF_TEXT.repeat(5000));
    const timeList = (workflowId: string) =>
      median(99, () => time(() => store.listLocalRunRecords(workflowId)));
    const quiet = await timeList("quiet");
    const value = (await timeList("noisy")) / quiet;
    return [
      { what: "history of 20 runs", value: quiet, unit: "ms" },
      { what: "… with 5 MB of log each", value, unit: "×", atMost: 1.5 },
    ];
  });
}

/** A run is stored when it ends, with all that it has put out. */
export async function measureStoredRuns(): Promise<Measurement[]> {
  return withStore(async (store) => {
    const measurements: Measurement[] = [];
    for (const megabytes of [1, 10, 30]) {
      const report = createReport(megabytes * 1000);
      const value = await median(TRIES, async () => {
        const run = JSON.parse(JSON.stringify({ runId: "run", status: "success", report }));
        return time(() => store.upsertLocalRunRecord("workflow", run));
      });
      measurements.push({
        what: `run stored at its end, report of ${megabytes} MB`,
        value,
        unit: "ms",
      });
    }
    return measurements;
  });
}

/** Every output stands in a report twice: with its node, and among the outputs that the user sees. */
function createReport(kilobytes: number) {
  const outputs = Array.from({ length: kilobytes / 20 }, (_, index) => ({
    order: index,
    nodeOrder: index,
    nodeName: "answer",
    output: {
      errCode: 0,
      errMessage: "",
      items: [{ id: `${index}`, title: "Answer", content: KILOBYTE_OF_TEXT.repeat(10) + index }],
    },
  }));
  const nodes = outputs.map(({ order, output }) => ({ order, status: "success", output }));
  return { nodes, outputs };
}

/** The home page shows the newest run of every task. */
export async function measureRecentTasks(): Promise<Measurement[]> {
  return withStore(async (store, databasePath) => {
    store.upsertLocalRunRecord("workflow", {
      runId: "template",
      status: "success",
      report: { outputs: [{ output: KILOBYTE_OF_TEXT.repeat(100) }] } as never,
    });
    // Copies of one stored run: writing each through the store would take a minute.
    using database = new DatabaseSync(databasePath);
    database.exec(`
      WITH RECURSIVE numbers (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM numbers WHERE n < 4999)
      INSERT INTO local_runs
        SELECT 'workflow-' || (n % 50), 'run-' || n, json_set(summary_json, '$.runId', 'run-' || n),
          report_json, status, conversation_id, created_at, updated_at
        FROM local_runs, numbers
    `);
    const value = await median(TRIES, async () => time(() => store.listRecentLocalRunTasks()));
    return [{ what: "recent tasks of 5,000 runs", value, unit: "ms", atMost: 150 }];
  });
}

function withStore<T>(
  use: (store: LocalDesktopStore, databasePath: string) => Promise<T>,
): Promise<T> {
  return withTemporaryFolder(async (directory) => {
    const databasePath = path.join(directory, "orvanta.sqlite");
    const store = new LocalDesktopStore(databasePath);
    try {
      return await use(store, databasePath);
    } finally {
      store.close();
    }
  });
}
