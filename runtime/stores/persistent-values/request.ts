/*
 * Sends one operation to the server as a JSON POST and gives back the data of its answer, or
 * throws. Errors arise at three points: before sending when the address or token is empty, when no
 * complete reply arrives, and when the reply reports a failure. `readReply` first brings every
 * body into one form, so a single check of status and `errCode` decides.
 */
import { readRequestFailure, sendHttpRequest, type HttpReply } from "@orvanta/shared/http-request";
import { tryParseJson } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import { readRunSignal } from "../../base/run-signal/index.ts";
import { formatStoredJson } from "../key-values/index.ts";
import {
  createStorageError,
  isServerAnswer,
  type ServerAnswer,
  type ServerConnection,
} from "../orvanta-server/index.ts";
import type { PersistentValueRequest } from "./types.ts";

/** Answers the data of a successful reply as it came; what it must hold is for the caller to check. */
export async function fetchPersistentValue(
  { serverUrl, token }: ServerConnection,
  request: PersistentValueRequest,
): Promise<unknown> {
  if (!serverUrl || !token) {
    throw new WorkflowError({
      type: "input_validation",
      message:
        "Workflow PersistentValue requires server database storage. Configure ORVANTA_SERVER_URL and ORVANTA_SERVER_ADMIN_KEY, bind a server in the App, run through the server, or inject a persistent value store.",
    });
  }
  const signal = readRunSignal();
  const reply = await sendHttpRequest(`${serverUrl}/api/persistent-values`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    body: formatStoredJson(request),
    signal,
  })
    .then(readReply)
    .catch((failure: unknown) => {
      // A run that was cancelled ends with its own reason, not with a connection error. The
      // handler also covers reading the body, so a reply that breaks off midway lands here.
      signal?.throwIfAborted();
      throw createStorageError(
        `Workflow PersistentValue could not connect to server database storage at ${serverUrl}. Check ORVANTA_SERVER_URL/ORVANTA_SERVER_ADMIN_KEY or App server connection settings.`,
        { serverUrl, cause: readRequestFailure(failure) },
      );
    });
  const { status, errCode, errMessage, data } = reply;
  // Both must hold: HTTP 500 with `errCode` 0 fails, and so does HTTP 200 with `errCode` 4.
  if (status >= 200 && status < 300 && errCode === 0) return data;
  throw createStorageError(
    errMessage || `Workflow PersistentValue server storage failed with HTTP ${status}.`,
    { serverUrl, status, errCode, data },
  );
}

async function readReply(reply: HttpReply): Promise<ServerAnswer & { status: number }> {
  const { status } = reply;
  const body = tryParseJson(await reply.text());
  if (isServerAnswer(body)) return { ...body, status };
  // A body that isn't JSON, such as an HTML page with status 502, gives "HTTP 502". JSON of
  // another form, such as [], is "an invalid response".
  const problem = body === undefined ? `HTTP ${status}` : "an invalid response";
  const errMessage = `Workflow PersistentValue server returned ${problem}.`;
  // The status stands in as `errCode`. It is never 0, so even a 200 with an unusable body counts
  // as a failure.
  return { status, errCode: status, errMessage };
}

/** The server answered, but not what this operation is answered with. */
export function createRemotePersistentValueProtocolError(problem: string): WorkflowError {
  return createStorageError(`Workflow PersistentValue server ${problem}`);
}
