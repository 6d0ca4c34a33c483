/** What the server answers, and what the page's client answers in its place. */
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";

/**
 * The result of every request: a failure is an answer like any other. The server's own codes pass through.
 * The client adds 499 for a request that its caller has cancelled, -1 for one that never got a proper
 * answer, and the HTTP status of a failure that came without a code. 401 is always the server's own.
 */
export interface ApiResponse<Data = unknown> {
  /** 0 means success. */
  errCode: number;
  errMessage: string;
  data?: Data;
  /** The server itself has said nothing: a gateway or proxy answered in its place, or nobody did. */
  isUnanswered?: true;
}

/** Of a body that is no answer of the server, a message quotes the beginning. */
const QUOTED_BODY_LENGTH = 300;

export function isApiResponse(value: unknown): value is ApiResponse {
  return (
    isRecord(value) && typeof value.errCode === "number" && typeof value.errMessage === "string"
  );
}

export function isApiSuccess(response: ApiResponse): boolean {
  return response.errCode === 0;
}

/** Fails with what the user is to read. */
export function readApiData<Data>(response: ApiResponse<Data>): Data {
  if (!isApiSuccess(response)) throw new Error(response.errMessage);
  return response.data!;
}

/** The answer in a text; nothing where it holds none. */
export function parseApiResponseBody(body: string): ApiResponse | undefined {
  const value = tryParseJson(body.trim());
  return isApiResponse(value) ? value : undefined;
}

/** For a failure without a code. A gateway that wants a sign-in of its own doesn't mean the one to the server. */
export function readStatusCode({ ok, status }: Response): number {
  return ok || status === 401 ? -1 : status;
}

export function formatHttpError(response: Response, message: string): string {
  const { status, statusText } = response;
  return `HTTP ${status}${statusText && ` ${statusText}`}: ${message}`;
}

export function trimResponseBody(body: string): string {
  return body.length > QUOTED_BODY_LENGTH ? `${body.slice(0, QUOTED_BODY_LENGTH)}...` : body;
}

/** An answer of the server counts as it is, whatever its HTTP status. */
export function readApiResponse(response: Response, text: string): ApiResponse {
  const body = text.trim();
  const value = tryParseJson(body);
  if (isApiResponse(value)) return value;
  const failure = { errCode: readStatusCode(response), isUnanswered: true } as const;
  if (body === "") {
    const message = i18n.t("serverEmptyResponse");
    const errMessage = response.ok ? message : formatHttpError(response, message);
    return { ...failure, errMessage };
  }
  if (value !== undefined) {
    const message = i18n.t("serverUnexpectedJsonResponse");
    return { ...failure, errMessage: formatHttpError(response, message), data: value };
  }
  // The beginning of an answer that was cut short may hold a key.
  const message = /^[{[]/.test(body)
    ? i18n.t("serverAnswerCutShort")
    : i18n.t("serverNonJsonResponse", { body: trimResponseBody(body) });
  return { ...failure, errMessage: formatHttpError(response, message) };
}

/** For a request that ended without an answer. */
export function createFailedResponse(error: unknown): ApiResponse<never> {
  if (isAbortError(error)) return { errCode: 499, errMessage: i18n.t("requestCancelled") };
  const errMessage = translateOrvantaError(error, i18n.t("networkError"));
  return { errCode: -1, errMessage, isUnanswered: true };
}

export function isAbortError(error: unknown): boolean {
  return error instanceof DOMException && error.name === "AbortError";
}
