/** A failed answer of the server in the words that the user reads. */
import { describeError } from "@orvanta/shared/errors";
import { i18n, translateDesktop } from "@orvanta/shared/i18n";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import type { ApiResponse } from "./api-response.ts";

export function formatApiResponseError({ errCode, errMessage, data }: ApiResponse): string {
  const dataSource = formatDataSourceAuthorizationFailure(errMessage, data);
  if (dataSource) return dataSource;
  if (errCode === 401) return translateDesktop("loginRequired");
  if (errCode === 403) return translateDesktop("permissionDenied");
  return errMessage || translateDesktop("orvantaServerRequestFailed", { code: errCode });
}

/** Older servers say it in the message alone. */
const DATA_SOURCE_MESSAGE = /Kanban data source\s+"([^"]*)"\s+is not authorized for sharing\./i;

/** For a board that may not read another project's data; nothing for any other failure. */
export function formatDataSourceAuthorizationFailure(
  errMessage: string,
  data: unknown,
): string | undefined {
  const isNamed = isRecord(data) && data.reason === "data_source_not_authorized";
  const message = DATA_SOURCE_MESSAGE.exec(errMessage);
  if (!isNamed && !message) return undefined;
  const sourceId = (isNamed && readTrimmedString(data.sourceId)) || message?.[1];
  const source = sourceId ? i18n.t("quotedValue", { value: sourceId }) : "";
  return translateDesktop("dataSourceAuthorizationRequired", { source });
}

/** A run that the server has refused, on its way to whoever shows the failure. */
export class WorkflowRunError extends Error {
  override readonly name = "WorkflowRunError";
  readonly errCode: number;
  readonly data: unknown;

  constructor(response: ApiResponse) {
    super(formatApiResponseError(response));
    this.errCode = response.errCode;
    this.data = response.data;
  }
}

export function createWorkflowRunError(response: ApiResponse): WorkflowRunError {
  return new WorkflowRunError(response);
}

export function readWorkflowRunError(error: unknown): ApiResponse {
  if (error instanceof WorkflowRunError) {
    return { errCode: error.errCode, errMessage: error.message, data: error.data };
  }
  return { errCode: -1, errMessage: describeError(error) };
}
