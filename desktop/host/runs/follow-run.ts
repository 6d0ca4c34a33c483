/** Carries a run from its request to its record in the database, whoever has asked for it. */
import { setTimeout as pause } from "node:timers/promises";
import { readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { isPendingRunOf } from "@orvanta/shared/live-runs";
import { resolveAssistantRunContext } from "../developer-assistant/index.ts";
import type { LocalProjectSummary } from "../local-projects/index.ts";
import type { LocalRunRecord } from "../store/types.ts";
import type { ToolRequest } from "../tool/index.ts";
import { continueRun } from "./continued-run.ts";
import type { FollowedRun } from "./followed-run.ts";
import { keepLiveOutputs } from "./live-outputs.ts";
import type { LiveLocalRun } from "./live-run.ts";
import { storeRunAnswer } from "./run-answers.ts";
import { createCancelledLocalRunResult, runProcess } from "./run-process.ts";
import type { LocalRunOptions, LocalRunResult, ProcessHost, RunHost } from "./types.ts";

export interface PreparedRun {
  project: LocalProjectSummary;
  args: string[];
  options: LocalRunOptions;
}

/** A request that is cancelled while it is prepared gets an answer, whatever else went wrong with it. */
export function followAndStore(
  host: RunHost,
  start: LiveLocalRun,
  requestId: string | undefined,
  prepare: (signal: AbortSignal) => Promise<PreparedRun>,
): Promise<LocalRunResult> {
  return host.toolRequests.run(requestId, (request) =>
    host.liveRuns.follow(host, start, async (followed) => {
      let run: PreparedRun;
      let result: LocalRunResult;
      try {
        run = await prepare(request.signal);
        request.signal.throwIfAborted();
        result = await runInContext(host, followed, request, run);
      } catch (error) {
        const { aborted } = request.signal;
        if (!aborted) await storeFailedStart(host, start, error).catch(() => {}); // The page says it, too.
        followed.forget();
        if (aborted) return createCancelledLocalRunResult();
        throw error;
      }
      if (result.runRecord) return storeEnd(host, run.project.id, followed, result);
      followed.forget();
      return result;
    }),
  );
}

async function runInContext(
  host: RunHost,
  followed: FollowedRun,
  request: ToolRequest,
  { project, args, options }: PreparedRun,
): Promise<LocalRunResult> {
  const { close, ...context } = await resolveAssistantRunContext(host, project, options);
  const run = (told: ProcessHost) =>
    runProcess(told, request, project, args, { ...options, ...context });
  try {
    const isAnswered = options.resolvedUserInputs !== undefined;
    return await (isAnswered ? continueRun(followed.host, run) : run(followed.host));
  } finally {
    await close().catch(() => {}); // What the run has done counts.
  }
}

async function storeEnd(
  host: RunHost,
  projectId: string,
  followed: FollowedRun,
  result: LocalRunResult,
): Promise<LocalRunResult> {
  const reported = result.runRecord!;
  if (!reported.report) followed.tellEnd(reported);
  const live = followed.read();
  const ended = keepLiveOutputs(reported, live.runRecord);
  const store = async () => {
    const stored = await storeRun(host, projectId, ended, live);
    followed.forget();
    return stored;
  };
  try {
    const runRecord = await store();
    return { ...result, ...(ended === reported && { report: runRecord.report }), runRecord };
  } catch (error) {
    // The disk may be full. What the run has said can still be read.
    void storeLater(host, store);
    return { ...result, runRecord: ended, storageFailure: (error as Error).message };
  }
}

/** Stores the record of a run that has ended, with its answer. Answers the record as it was stored. */
export async function storeRun(
  { store, liveRuns }: RunHost,
  projectId: string,
  run: LocalRunRecord,
  live: LiveLocalRun | undefined,
): Promise<LocalRunRecord> {
  return store.withLocalRunFileReferenceWrite((database) => {
    const stored = database.upsertLocalRunRecord(projectId, run);
    if (live?.answer) storeRunAnswer(database, projectId, live.answer, stored);
    if (live) liveRuns.noteEnd(live, stored);
    return stored;
  });
}

const RETRY_MS = 2000;

/** Tries until it works. What is not stored when the application ends is found by its next start. */
function storeLater({ toolRequests }: RunHost, store: () => Promise<unknown>): Promise<void> {
  return toolRequests.run(undefined, async ({ signal }) => {
    let isStored = false;
    while (!isStored && !signal.aborted) {
      await pause(RETRY_MS, undefined, { signal }).catch(() => {}); // The last moment to try it.
      isStored = await store().then(
        () => true,
        () => false,
      );
    }
  });
}

/**
 * A run that can't start leaves no record. In a conversation, its message says why; one that was to go on
 * still waits.
 */
async function storeFailedStart(
  { store }: RunHost,
  { projectId, requestId, runRecord, answer }: LiveLocalRun,
  error: unknown,
): Promise<void> {
  if (!answer || !isPendingRunOf(runRecord, requestId)) return;
  const { message } = error as Error;
  const reason = {
    type: "workflow_execution",
    message,
    orvantaI18n: readOrvantaI18nDescriptor(error),
  };
  const report = { ...runRecord.report, result: { ok: false as const, error: reason } };
  const failed = { ...runRecord, status: "failed", stderr: message, report };
  await store.withLocalRunFileReferenceWrite((database) =>
    storeRunAnswer(database, projectId, answer, failed),
  );
}
