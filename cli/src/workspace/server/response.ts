/** What the server answers with, and what every command prints as its result. */
import { i18n } from "@orvanta/shared/i18n";

export interface ApiResponse<Data = unknown> {
  /** 0 means success. */
  errCode: number;
  errMessage: string;
  data?: Data;
}

type SuccessResponse<Data> = ApiResponse<Data> & { errCode: 0; data: Data };

/** Whether a command can go on with what was answered. */
export function isSuccess<Data>(response: ApiResponse<Data>): response is SuccessResponse<Data> {
  return response.errCode === 0 && response.data !== undefined && response.data !== null;
}

/** Writes an answer as it was received, with whatever else it carries. */
export function printApiResponse(response: ApiResponse): void {
  process.stdout.write(`${JSON.stringify(response, null, 2)}\n`);
}

/** Marks the exit status of a failed command; the command itself goes on. */
export function assertApiOk(response: ApiResponse): void {
  if (response.errCode === 0) return;
  process.exitCode = 1;
  if (response.errCode === 403) process.stderr.write(`${formatForbiddenMessage(response)}\n`);
}

/** Makes an answer the result of the command. */
export function reportResult(response: ApiResponse): void {
  printApiResponse(response);
  assertApiOk(response);
}

/** Ends a command that can't go on: also an answer that claims success, but lacks what it is about. */
export function reportFailure(response: ApiResponse): void {
  reportResult(response);
  process.exitCode = 1;
}

/** For an answer that claims success, but does not hold what it must. */
export function createUnexpectedAnswerError(): Error {
  return new Error(i18n.t("serverUnexpectedJsonResponse"));
}

export function formatForbiddenMessage({ errMessage }: ApiResponse): string {
  const reason = String(errMessage).toLowerCase();
  if (reason.includes("blocked from running")) return i18n.t("forbiddenBlocked", { ns: "cli" });
  if (reason.includes("permission denied")) return i18n.t("forbiddenNoPermission", { ns: "cli" });
  return i18n.t("forbiddenFallback", { ns: "cli", message: errMessage });
}
