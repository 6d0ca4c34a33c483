import path from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV } from "@orvanta/shared/run-process";
import { createOrvantaServerConnectionEnv } from "../configuration/index.ts";
import { locateProjectData, type LocalProjectSummary } from "../local-projects/index.ts";
import { assertLocalProjectCoreCompatible } from "../runtime-paths/index.ts";
import {
  createRuntimeLocaleEnv,
  DESKTOP_PLATFORM_ENV,
  OutputEnd,
  runTool,
  type ToolRequest,
} from "../tool/index.ts";
import { awaitLeftProcess, followLeftProcess } from "./left-process.ts";
import { createRunOutputReader } from "./run-output.ts";
import { createLocalRunRecordForPersistence, withLocalRunScheduleMetadata } from "./run-record.ts";
import type { LocalRunOptions, LocalRunResult, ProcessHost } from "./types.ts";

export const USER_CANCELLED = "user_cancelled";

/**
 * Runs a project to its end in a process of its own. The page hears its events while it goes on. A run has ended
 * with its report: its process may stay for work that nobody waits for.
 */
export async function runProcess(
  host: ProcessHost,
  request: ToolRequest,
  project: LocalProjectSummary,
  args: string[],
  options: LocalRunOptions,
): Promise<LocalRunResult> {
  const startedAt = new Date().toISOString();
  const { id: projectId, folderPath } = project;
  const { requestId, conversationId, schedule } = options;
  await assertLocalProjectCoreCompatible(folderPath, host.options.buildInfo.coreVersion);
  await awaitLeftProcess(host, conversationId);
  if (request.signal.aborted) return createCancelledLocalRunResult();

  request.hasProcess = true;
  request.projectId = projectId;
  const output = createRunOutputReader(
    (event) =>
      host.send("onLocalProjectRuntimeEvent", { projectId, requestId, conversationId, event }),
    options.runId,
  );
  let cancelledAt = "";
  request.signal.addEventListener("abort", () => (cancelledAt = new Date().toISOString()));
  const errors = new OutputEnd();
  const processEnd = runTool(host.options, createRunCommand(host, project, args, options), {
    cwd: folderPath,
    env: createRunEnv(host, project, options),
    signal: request.signal,
    onOutput: output.write,
    stderr: errors,
  });
  const reported = output.reported.then(async ({ status }) => {
    // What was said before the report comes by a way of its own, and may take a moment longer.
    await nextTurn();
    await nextTurn();
    if (request.signal.aborted) return processEnd;
    const exitCode = status === "success" ? 0 : 1;
    return { exitCode, stderr: errors.toString(), cancelled: false };
  });
  const { exitCode, stderr, ...end } = await Promise.race([processEnd, reported]);

  const { runId, stdout, report } = output.end();
  const wholeLogs = processEnd.then((last) => ({
    stdout: output.end().stdout,
    stderr: last.stderr,
  }));
  const ended = { projectId, conversationId, runId, request, stdout, stderr };
  followLeftProcess(host, ended, wholeLogs).catch((error: unknown) =>
    console.warn("[runs] the last logs of a run can't be kept.", error),
  );
  // A process that was cancelled takes a moment to go, and may have told the end of its run before.
  const hadEnded = report?.endedAt !== undefined && report.endedAt < cancelledAt;
  const cancelled = end.cancelled && !hadEnded;
  const result = {
    exitCode,
    stdout,
    stderr: cancelled ? `${stderr}\n${USER_CANCELLED}` : stderr,
    report: withLocalRunScheduleMetadata(report, schedule),
    cancelled,
  };
  const endedAt = new Date().toISOString();
  const run = { ...options, ...result, runId, projectId, args, startedAt, endedAt };
  return { ...result, runRecord: createLocalRunRecordForPersistence(run) };
}

/** The answer to a request that was cancelled before there was a process. */
export function createCancelledLocalRunResult(): LocalRunResult {
  return { exitCode: 130, stdout: "", stderr: USER_CANCELLED, report: null, cancelled: true };
}

function createRunCommand(
  host: ProcessHost,
  { folderPath, valuesFolder = "", packageId }: LocalProjectSummary,
  args: string[],
  options: LocalRunOptions,
): string[] {
  const { resolvedUserInputs, earlierTokenUsage, toolPermissionPolicies } = options;
  const option = (name: string, value = "") => (value.trim() ? [name, value.trim()] : []);
  return [
    "json",
    folderPath,
    // Also while the package has lost its id. Without one, the values keep the name of the first folder.
    ...option("--workflow-name", packageId ?? path.basename(valuesFolder)),
    ...option("--entrypoint", options.entrypointId),
    ...option("--run-id", options.runId),
    ...option("--conversation-id", options.conversationId),
    ...(resolvedUserInputs?.length
      ? ["--resolved-user-inputs-json", JSON.stringify(resolvedUserInputs)]
      : []),
    ...(earlierTokenUsage ? ["--token-usage-json", JSON.stringify(earlierTokenUsage)] : []),
    // An empty record counts, too: it is what the user has chosen.
    ...(toolPermissionPolicies
      ? ["--tool-permissions-json", JSON.stringify(toolPermissionPolicies)]
      : []),
    "--file-store-dir",
    host.store.localWorkflowFilesRoot(),
    "--",
    ...args,
  ];
}

/** The project's own `.env` file is read by the process itself, and replaces nothing of this. */
function createRunEnv(
  { options, store }: ProcessHost,
  project: LocalProjectSummary,
  { runtimeEnv, runtimeLocale }: LocalRunOptions,
): Record<string, string> {
  const data = locateProjectData(options.userDataDirectory, project);
  return {
    ...createOrvantaServerConnectionEnv(options.config.auth),
    ...DESKTOP_PLATFORM_ENV,
    [ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV]: "1",
    WORKFLOW_KV_STORE_DIR: data.kvStoreDir,
    WORKFLOW_PERSISTENT_VALUE_STORE_DIR: data.persistentValueStoreDir,
    WORKFLOW_PERSISTENT_VALUE_WORKFLOW_NAME: data.persistentValueWorkflowName,
    WORKFLOW_FILE_STORE_DIR: store.localWorkflowFilesRoot(),
    ...runtimeEnv,
    ...createRuntimeLocaleEnv(runtimeLocale),
  };
}
