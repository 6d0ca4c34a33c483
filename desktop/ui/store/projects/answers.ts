/** What the actions of project dialogs answer. A failure is shown by the output as well. */
import { translateDesktop, translateOrvantaError, type MessageKey } from "@orvanta/shared/i18n";
import type { ApiResponse } from "../../server/index.ts";
import { showError } from "../record/index.ts";

export function createSuccess<Data>(data: Data): ApiResponse<Data> & { data: Data } {
  return { errCode: 0, errMessage: "", data };
}

export function createRefusal(
  errCode: number,
  key: MessageKey<"desktop">,
  values?: Record<string, unknown>,
): ApiResponse<never> {
  return { errCode, errMessage: translateDesktop(key, values) };
}

export function showFailure(failure: ApiResponse): ApiResponse<never> {
  const { errCode, errMessage, data } = failure;
  // Whoever has cancelled it knows.
  if (errCode !== 499) showError(errMessage, errCode, { data });
  return failure as ApiResponse<never>;
}

export function showCaughtError(error: unknown): ApiResponse<never> {
  return showFailure({ errCode: -1, errMessage: translateOrvantaError(error) });
}
