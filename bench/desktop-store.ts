/** What the host's one thread spends in its store, while the page waits for it. */
import { DatabaseSync } from "node:sqlite";
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { LocalDesktopStore, type WorkflowConversations } from "../desktop/host/store/index.ts";
import { median, time, type Measurement } from "./measurement.ts";

const TRIES = 9;
const KILOBYTE_OF_TEXT = "A line of an answer with a few words in it.\n".repeat(23).slice(0, 1000);

/** The page hands over all conversations after every small change. */
export async function measureConversationSave(): Promise<Measurement[]> {
  return withStore(async (store) => {
    const conversations = JSON.stringify(createConversations());
    store.replaceWorkflowConversations(JSON.parse(conversations));
    const value = await median(TRIES, async () => {
      const changed: Record<string, WorkflowConversations> = JSON.parse(conversations);
      changed["workflow-2"]!.sessions[60]!.messages[25]!.content = crypto.randomUUID();
      return time(() => store.replaceWorkflowConversations(changed));
    });
    return [{ what: "one of 30,000 messages changed, all saved", value, unit: "ms", atMost: 100 }];
  });
}

function createConversations(): Record<string, WorkflowConversations> {
  const createdAt = "2026-01-01T00:00:00.000Z";
  const messages = (session: string) =>
    Array.from({ length: 50 }, (_, index) => ({
      id: `${session}-message-${index}`,
      role: index % 2 === 0 ? ("user" as const) : ("assistant" as const),
      content: `${index} ${KILOBYTE_OF_TEXT}`,
      status: "success" as const,
      createdAt,
      updatedAt: createdAt,
    }));
  const sessions = (workflow: string) =>
    Array.from({ length: 120 }, (_, index) => ({
      conversationId: `${workflow}-session-${index}`,
      contextKey: "",
      title: "A conversation",
      titleLocked: false,
      createdAt,
      updatedAt: createdAt,
      messages: messages(`${workflow}-session-${index}`),
    }));
  return Object.fromEntries(
    Array.from({ length: 5 }, (_, index) => {
      const workflow = `workflow-${index}`;
      return [workflow, { sessions: sessions(workflow) }];
    }),
  );
}

/** A run that streams is stored again and again, with all that it has put out so far. */
export async function measureLiveRunSnapshots(): Promise<Measurement[]> {
  return withStore(async (store) => {
    const measurements: Measurement[] = [];
    for (const megabytes of [1, 10, 30]) {
      const report = createReport(megabytes * 1000);
      const value = await median(TRIES, async () => {
        const run = JSON.parse(JSON.stringify({ runId: "run", status: "running", report }));
        return time(() => store.upsertLiveLocalRunRecord("workflow", run));
      });
      measurements.push({
        what: `live run snapshot, report of ${megabytes} MB`,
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
