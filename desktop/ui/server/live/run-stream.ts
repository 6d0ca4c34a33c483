/**
 * Runs of server projects. The answer is one JSON record in each line: the events of the run as they
 * happen, and at its end the record of the run or the failure that kept it from running.
 */
import { i18n } from "@orvanta/shared/i18n";
import { isRecord, readNumber, readRawString, tryParseJson } from "@orvanta/shared/json";
import { isOutputChunkEvent, type RuntimeEvent } from "@orvanta/shared/live-runs";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import {
  createFailedResponse,
  formatHttpError,
  parseApiResponseBody,
  readStatusCode,
  trimResponseBody,
  type ApiResponse,
} from "../api-response.ts";
import type { ServerConnection } from "../connection.ts";
import { path, withJson } from "../exchange.ts";
import { readLines } from "./read-lines.ts";

/** Called in the order of the lines. One that throws ends the request. */
export interface RunStreamCallbacks {
  onRuntimeEvent?(event: RuntimeEvent): void;
  /** Also called for output that streams as plain text. */
  onOutputChunk?(text: string): void;
  onResult?(run: unknown): void;
  onError?(failure: ApiResponse): void;
  /** Called for whatever has arrived, also for a part of a long line. */
  onMove?(): void;
}

export interface RunStreamOptions {
  signal?: AbortSignal;
  entrypointId?: string;
  conversationId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

/** Settles with the record of the run when it has ended, or waits for the user. */
export function runStream(
  connection: ServerConnection,
  workflow: string,
  target: string,
  args: string[],
  callbacks?: RunStreamCallbacks,
  { signal, ...options }: RunStreamOptions = {},
): Promise<ApiResponse> {
  const { entrypointId, conversationId, toolPermissionPolicies } = options;
  const request = { target, args, entrypointId, conversationId, toolPermissionPolicies };
  const address = path`/api/workflows/${workflow}/run/stream`;
  return requestRunStream(connection, address, request, callbacks, signal);
}

/** Answers the question of a run that waits; it goes on as a new one does. */
export function submitUserInputStream(
  connection: ServerConnection,
  workflow: string,
  runId: string,
  answer: {
    requestId: string;
    values: Record<string, unknown>;
    toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  },
  callbacks?: RunStreamCallbacks,
  { signal }: { signal?: AbortSignal } = {},
): Promise<ApiResponse> {
  const address = path`/api/workflows/${workflow}/runs/${runId}/user-input/stream`;
  return requestRunStream(connection, address, answer, callbacks, signal);
}

async function requestRunStream(
  connection: ServerConnection,
  address: string,
  payload: object,
  callbacks: RunStreamCallbacks = {},
  signal?: AbortSignal,
): Promise<ApiResponse> {
  try {
    const response = await connection.send(address, { ...withJson("POST", payload), signal });
    if (!response.ok) return await readRefusal(response);
    if (!response.body) return { errCode: -1, errMessage: i18n.t("serverEmptyStream") };
    const answer = await readRun(response.body, callbacks);
    signal?.throwIfAborted();
    return answer;
  } catch (error) {
    if (signal?.aborted) return { errCode: 499, errMessage: i18n.t("requestCancelled") };
    return createFailedResponse(error);
  }
}

/** Why nothing was run, in the server's own words where it has any. */
async function readRefusal(response: Response): Promise<ApiResponse> {
  const body = (await response.text()).trim();
  const refusal = parseApiResponseBody(body);
  if (refusal) return refusal;
  const message =
    body === ""
      ? i18n.t("streamRequestFailedBeforeEvents")
      : i18n.t("serverNonJsonErrorResponse", { body: trimResponseBody(body) });
  const errMessage = formatHttpError(response, message);
  return { errCode: readStatusCode(response), errMessage, isUnanswered: true };
}

/** Reads to the end: a failure may be followed by the record after all, which then counts. */
async function readRun(
  body: ReadableStream<Uint8Array>,
  callbacks: RunStreamCallbacks,
): Promise<ApiResponse> {
  let result: ApiResponse | undefined;
  let failure: ApiResponse | undefined;
  for await (const lines of readLines(body)) {
    for (const line of lines) {
      if (line.trim() === "") continue;
      const value = tryParseJson(line);
      if (!isRecord(value)) return { errCode: -1, errMessage: i18n.t("invalidStreamJson") };
      if (value.type === "run_result") {
        result = { errCode: 0, errMessage: "", data: value.data };
        callbacks.onResult?.(value.data);
      } else if (value.type === "error") {
        failure = readFailure(value);
        callbacks.onError?.(failure);
      } else {
        tellEvent(value as unknown as RuntimeEvent, callbacks);
      }
    }
    callbacks.onMove?.();
  }
  return result ?? failure ?? { errCode: -1, errMessage: i18n.t("streamFinalResultMissing") };
}

function readFailure({ errCode, errMessage, data }: Record<string, unknown>): ApiResponse {
  return { errCode: readNumber(errCode) ?? -1, errMessage: readRawString(errMessage) ?? "", data };
}

function tellEvent(event: RuntimeEvent, callbacks: RunStreamCallbacks): void {
  callbacks.onRuntimeEvent?.(event);
  if (isOutputChunkEvent(event) && typeof event.chunk === "string") {
    callbacks.onOutputChunk?.(event.chunk);
  }
}
