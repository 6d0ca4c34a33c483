/** Fills a parameter form with the project's own code, in a short-lived process for each change. */
import { describeError } from "@orvanta/shared/errors";
import { readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { WORKFLOW_PARAM_ERROR_MARKER } from "@orvanta/shared/run-process";
import type {
  WorkflowParamResolveRequest,
  WorkflowParamResolveResult,
  WorkflowSerializedError,
} from "orvanta";
import { createOrvantaServerConnectionEnv } from "../configuration/index.ts";
import {
  assertLocalProjectDependenciesAvailable,
  readLocalProjectSummary,
} from "../local-projects/index.ts";
import {
  createRuntimeLocaleEnv,
  DESKTOP_PLATFORM_ENV,
  runTool,
  type ToolHost,
} from "./run-tool.ts";
import type { ToolOutcome } from "./tool-process.ts";

const TIME_LIMIT_MS = 15_000;

export interface ParamResolveRequest extends WorkflowParamResolveRequest {
  entrypointId?: string;
}

export type ParamResolveAnswer =
  { ok: true; data: WorkflowParamResolveResult } | { ok: false; error: WorkflowSerializedError };

/** Every failure is an answer, too: the page shows it beside the form. */
export async function resolveLocalProjectParams(
  host: ToolHost,
  projectId: string,
  request: ParamResolveRequest,
  runtimeLocale?: string,
  requestId?: string,
): Promise<ParamResolveAnswer> {
  // Covers the preparation, the process and the reading of its answer, so an unreadable project, a
  // timeout and malformed output all end in the `catch` below.
  try {
    // Whoever wants no answer any more ends the process, and so does the end of the application.
    const outcome = await host.toolRequests.run(requestId, ({ signal }) =>
      runResolver(host, projectId, request, signal, runtimeLocale),
    );
    return readAnswer(outcome);
  } catch (error) {
    return { ok: false, error: describeFailure(error) };
  }
}

/**
 * Leaves `hasProcess` false even while the process runs. A later question under the same nonblank
 * id therefore cancels this one, whereas a workspace command, which sets it, would be left alone.
 */
async function runResolver(
  { options, builtinProjects }: ToolHost,
  projectId: string,
  request: ParamResolveRequest,
  cancelled: AbortSignal,
  runtimeLocale?: string,
): Promise<ToolOutcome> {
  const project = await readLocalProjectSummary(projectId);
  const { folderPath } = project;
  // Disposed of when this function is left. The `await` in the last `return` keeps it until then;
  // without it, what the process needs would be released right after the start.
  using prepared = await builtinProjects.prepareRun(project);
  await assertLocalProjectDependenciesAvailable(projectId);
  // A cancellation during the preparation stops here. `runToolProcess` would still start the
  // process and only then end it.
  cancelled.throwIfAborted();
  const entrypointId = request.entrypointId?.trim();
  const command = ["resolve-params", folderPath];
  // A blank id adds no option. Only the argument is trimmed: the request on standard input keeps
  // the id as it was given.
  if (entrypointId) command.push("--entrypoint", entrypointId);
  return await withTimeLimit((timeLimit) =>
    runTool(options, command, {
      cwd: folderPath,
      env: {
        ...prepared.env,
        ...DESKTOP_PLATFORM_ENV,
        ...createOrvantaServerConnectionEnv(options.config.auth),
        ...createRuntimeLocaleEnv(runtimeLocale),
      },
      input: JSON.stringify(request),
      signal: AbortSignal.any([cancelled, timeLimit]),
    }),
  );
}

/** Doesn't wait for a process that is over its time: one that loops takes a while to end. */
function withTimeLimit<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  // The 15 seconds begin here, so the preparation before it does not count. The one signal both
  // ends the process and rejects `timeout`.
  const signal = AbortSignal.timeout(TIME_LIMIT_MS);
  const timeout = new Promise<never>((_, reject) => {
    signal.onabort = () =>
      reject(new Error(`Parameter resolver timed out after ${TIME_LIMIT_MS}ms.`));
  });
  // When the work settles first, a later rejection of `timeout` has no effect, since the race has
  // already handled it.
  return Promise.race([work(signal), timeout]);
}

function readAnswer({ exitCode, stdout, stderr }: ToolOutcome): ParamResolveAnswer {
  // A process ended by a signal has exit code 1 as well. If it wrote nothing to standard error,
  // the general message below is all that is left to say.
  if (exitCode !== 0) {
    const error = parseParamResolverError(stderr);
    if (error) return { ok: false, error };
    throw new Error(stderr.trim() || "Parameter resolver failed.");
  }
  try {
    return { ok: true, data: JSON.parse(stdout) };
  } catch (error) {
    // Empty output with exit code 0 also ends here, because an empty string is not JSON.
    throw new Error(`Invalid parameter resolver response: ${(error as Error).message}`);
  }
}

/** The failure that the process reports in its last marked line. */
function parseParamResolverError(stderr: string): WorkflowSerializedError | undefined {
  // Searching from the end passes over whatever was printed after the marked line, and prefers the
  // last report when there are several.
  const line = stderr.split("\n").findLast((line) => line.startsWith(WORKFLOW_PARAM_ERROR_MARKER));
  const error = line && tryParseJson(line.slice(WORKFLOW_PARAM_ERROR_MARKER.length));
  // Only these two fields are checked; others pass through as they are. Anything less makes
  // `readAnswer` fall back to the whole of standard error.
  const isError =
    isRecord(error) && typeof error.type === "string" && typeof error.message === "string";
  return isError ? (error as unknown as WorkflowSerializedError) : undefined;
}

function describeFailure(error: unknown): WorkflowSerializedError {
  const message = describeError(error);
  const orvantaI18n = readOrvantaI18nDescriptor(error);
  // Without a descriptor the spread adds nothing, so `metadata` is absent and not undefined.
  return { type: "workflow_execution", message, ...(orvantaI18n && { metadata: { orvantaI18n } }) };
}
