import type { LocalRunLogs } from "../store/types.ts";
import type { ToolRequest } from "../tool/index.ts";
import type { ProcessHost } from "./types.ts";

interface EndedRun extends LocalRunLogs {
  projectId: string;
  /** Unknown when its process died before it told anything. */
  runId: string | undefined;
  /** What was asked for; it lasts until the run is stored. */
  request: ToolRequest;
}

/**
 * Stays with the process of a run that has ended, in a request of its own. It ends with the application, and holds up
 * only those who read the run's logs: what it still says is added there.
 */
export async function followLeftProcess(
  { toolRequests, store }: Pick<ProcessHost, "toolRequests" | "store">,
  { projectId, runId = "", request, stdout, stderr }: EndedRun,
  wholeLogs: Promise<LocalRunLogs>,
): Promise<void> {
  await toolRequests.run(runId, async (rest) => {
    rest.hasProcess = true;
    rest.signal.addEventListener("abort", request.cancel);
    const logs = await wholeLogs;
    if (logs.stdout === stdout && logs.stderr === stderr) return;
    await toolRequests.awaitEnd((open) => open === request);
    await store.withLocalRunFileReferenceWrite((database) => {
      const run = database.getLocalRunRecord(projectId, runId);
      // The user may have deleted it, or it has gone on with an answer.
      if (run?.stdout !== stdout || run.stderr !== stderr) return;
      database.upsertLocalRunRecord(projectId, { ...run, ...logs });
    });
  });
}
