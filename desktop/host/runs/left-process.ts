import { setTimeout as pause } from "node:timers/promises";
import type { LocalRunLogs } from "../store/types.ts";
import type { ToolRequest } from "../tool/index.ts";
import type { ProcessHost } from "./types.ts";

/** A process that stays for longer waits for others, and the conversation goes on without it. */
const LEFT_PROCESS_MS = 1000;

interface EndedRun extends LocalRunLogs {
  projectId: string;
  conversationId: string | undefined;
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
  { projectId, conversationId, runId = "", request, stdout, stderr }: EndedRun,
  wholeLogs: Promise<LocalRunLogs>,
): Promise<void> {
  await toolRequests.run(runId, async (rest) => {
    rest.hasProcess = true;
    rest.leftByConversation = conversationId;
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

/**
 * Gives the process of the last answer the time to go: the next message may have waited for that answer, and needs
 * what its program has left open, such as a browser with its profile.
 */
export async function awaitLeftProcess(
  { toolRequests }: Pick<ProcessHost, "toolRequests">,
  conversationId: string | undefined,
): Promise<void> {
  if (!conversationId) return;
  await Promise.race([
    toolRequests.awaitEnd(({ leftByConversation }) => leftByConversation === conversationId),
    pause(LEFT_PROCESS_MS, undefined, { ref: false }),
  ]);
}
