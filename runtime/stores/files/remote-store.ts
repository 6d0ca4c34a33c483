/** Keeps the files that a run creates on the Orvanta Server. Reading files stays local. */
import { readOrvantaCliAuthConfigSync } from "@orvanta/shared/auth-config";
import { readRequestFailure, sendHttpRequest, type HttpReply } from "@orvanta/shared/http-request";
import { tryParseJson } from "@orvanta/shared/json";
import { readRunSignal } from "../../base/run-signal/index.ts";
import { createStorageError, isServerAnswer, type ServerAnswer } from "../orvanta-server/index.ts";
import {
  createWorkflowFileCreationUnavailableError,
  createWorkflowFileStore,
  toBuffer,
} from "./created-files.ts";
import { normalizeWorkflowFileReference, UNKNOWN_MIME_TYPE } from "./references.ts";
import type {
  WorkflowFileCreateInput,
  WorkflowFileReference,
  WorkflowFileStore,
  WorkflowResolvedFile,
} from "./types.ts";

/**
 * A blank serverUrl or token does not fail on construction. It makes createFile fail, while
 * resolveFile goes on working.
 */
export interface RemoteWorkflowFileStoreOptions {
  serverUrl: string;
  token: string;
  workflowName: string;
  /** The conversation of files that name none themselves. */
  conversationId?: string;
}

/** The store of the server that the environment names, else of the saved sign-in, if there is one. */
export function createRemoteWorkflowFileStoreFromEnv(options: {
  env?: Record<string, string | undefined>;
  workflowName: string;
  conversationId?: string;
}): RemoteWorkflowFileStore | undefined {
  const { env = process.env, ...file } = options;
  // A variable that is set wins even when it is blank.
  const serverUrl = (env["WORKFLOW_FILE_SERVER_URL"] ?? env["ORVANTA_SERVER_URL"])?.trim();
  // Chosen apart from the address, so WORKFLOW_FILE_SERVER_URL may go together with
  // ORVANTA_SERVER_ADMIN_KEY.
  const token = (env["WORKFLOW_FILE_SERVER_TOKEN"] ?? env["ORVANTA_SERVER_ADMIN_KEY"])?.trim();
  // The environment counts only as a pair. With one half missing or blank, both halves come from
  // the saved sign-in, so a key from one source is not sent to an address from the other.
  if (serverUrl && token) return new RemoteWorkflowFileStore({ ...file, serverUrl, token });

  const signIn = readOrvantaCliAuthConfigSync(env);
  if (!signIn.serverUrl || !signIn.apiKey) return undefined;
  return new RemoteWorkflowFileStore({
    ...file,
    serverUrl: signIn.serverUrl,
    token: signIn.apiKey,
  });
}

/**
 * Creating and reading take different ways: createFile uploads to the server, while resolveFile
 * hands the reference to a store made by createWorkflowFileStore.
 */
export class RemoteWorkflowFileStore implements Required<WorkflowFileStore> {
  readonly serverUrl: string;
  readonly workflowName: string;
  readonly conversationId?: string;
  /**
   * A # field is left out by JSON.stringify and by spreading, so logging the store does not show
   * the token.
   */
  readonly #token: string;
  readonly #fallbackStore = createWorkflowFileStore();

  constructor(options: RemoteWorkflowFileStoreOptions) {
    // The paths added later begin with a slash. Trimming comes first, since a space at the end
    // would hide the slashes from the pattern: "host/base// " becomes "host/base".
    this.serverUrl = options.serverUrl.trim().replace(/\/+$/, "");
    this.#token = options.token.trim();
    this.workflowName = options.workflowName;
    this.conversationId = options.conversationId?.trim() || undefined;
  }

  resolveFile(reference: unknown): Promise<WorkflowResolvedFile> {
    return this.#fallbackStore.resolveFile(reference);
  }

  /**
   * Checks the connection settings, uploads, judges the answer and only then reads the reference.
   * Each failure is thrown, so a caller that gets a reference knows that the server reported
   * success.
   */
  async createFile(input: WorkflowFileCreateInput): Promise<WorkflowFileReference> {
    const { serverUrl } = this;
    if (!serverUrl || !this.#token) throw createWorkflowFileCreationUnavailableError();
    const { status, errCode, errMessage, data } = await this.#upload(input);
    // Both signs must be good. A 200 with errCode 7 fails, and so does a 200 whose body is no
    // server answer, because readApiResponse then sets errCode to 200.
    if (status < 200 || status >= 300 || errCode !== 0) {
      throw createStorageError(errMessage || `Workflow file creation failed with HTTP ${status}.`, {
        serverUrl,
        status,
        errCode,
      });
    }
    // One file is sent, so only the first reference of the list is read. Data that is no list, or
    // an empty one, ends in the error below.
    const reference: unknown = Array.isArray(data) ? data[0] : undefined;
    if (!reference) {
      throw createStorageError("Workflow file creation server did not return a file reference.", {
        serverUrl,
      });
    }
    // The first pass yields the id that the default url needs; the default applies only where the
    // reference has no url. An id "a/b" ends up as "a%2Fb", a single path segment. The second pass
    // then starts from the server's reference again, with the url filled in.
    const { id, url = `/api/workflows/files/${encodeURIComponent(id)}` } =
      normalizeWorkflowFileReference(reference);
    return normalizeWorkflowFileReference({ ...reference, url });
  }

  async #upload(input: WorkflowFileCreateInput): Promise<ServerAnswer & { status: number }> {
    const { serverUrl } = this;
    const mimeType = input.mimeType ?? UNKNOWN_MIME_TYPE;
    // It takes || rather than ??, because a blank id trims to "" and must fall back too.
    const conversationId = input.conversationId?.trim() || this.conversationId;
    // Without a conversation the spread adds nothing. Passing the undefined value itself would
    // send the text "undefined".
    const query = new URLSearchParams({
      fileName: input.name,
      mimeType,
      ...(conversationId && { conversationId }),
    });
    // Encoded so that a slash in the name does not split the path: "holiday / 2" becomes
    // "holiday%20%2F%202".
    const name = encodeURIComponent(this.workflowName);
    const signal = readRunSignal();
    try {
      const reply = await sendHttpRequest(`${serverUrl}/api/workflows/${name}/files?${query}`, {
        method: "POST",
        headers: { authorization: `Bearer ${this.#token}`, "content-type": mimeType },
        body: toBuffer(input.buffer),
        signal,
      });
      // The await inside the try matters: a body that breaks off while it is read is reported like
      // a failed connection. The HTTP status comes last, so it wins over a field of that name in
      // the body.
      return { ...(await readApiResponse(reply)), status: reply.status };
    } catch (failure) {
      // An aborted run makes the request fail as well. Its own reason is thrown then, not a
      // misleading message about the connection.
      signal?.throwIfAborted();
      throw createStorageError(
        `Workflow file creation could not connect to server storage at ${serverUrl}. Check the App server connection or ORVANTA_SERVER_URL/ORVANTA_SERVER_ADMIN_KEY.`,
        { serverUrl, cause: readRequestFailure(failure) },
      );
    }
  }
}

/**
 * Accepts a body only if it has the shape of a server answer. Anything else, such as an HTML page
 * from a proxy with status 502, becomes an answer with errCode 502, so createFile has one shape to
 * judge.
 */
export async function readApiResponse(reply: HttpReply): Promise<ServerAnswer> {
  const body = tryParseJson(await reply.text());
  if (isServerAnswer(body)) return body;
  const { status } = reply;
  return {
    errCode: status,
    errMessage: `Workflow file creation server returned HTTP ${status}.`,
  };
}
