/** Why a run, or one of its steps, has failed, in the user's language where the failure has a translation. */
import {
  i18n,
  readOrvantaI18nDescriptor,
  translateOrvantaI18nDescriptor,
} from "@orvanta/shared/i18n";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import type { RunReport } from "../runs/index.ts";

type FailedReport = Pick<RunReport, "result" | "nodes">;

/** The direct cause says what went wrong; the error around it often only where. */
export function readWorkflowErrorDisplayMessage(error: unknown): string {
  if (!isRecord(error)) return readTrimmedString(error) ?? "";
  const message = readTrimmedString(error.message);
  const descriptor = readOrvantaI18nDescriptor(error);
  const text =
    (descriptor ? message : (readCauseMessage(error) ?? message)) ??
    i18n.t("runExecutionFailedFallback");
  return translateOrvantaI18nDescriptor(descriptor, text);
}

/** A step that calls another workflow repeats the error of the step that has failed there, and has it as its cause. */
function readCauseMessage({ message, cause }: Record<string, unknown>): string | undefined {
  if (!isRecord(cause)) return undefined;
  const inner = cause.message === message ? readCauseMessage(cause) : undefined;
  return inner ?? readTrimmedString(cause.message);
}

/** What the result says of its failure. A run that failed in a node may still have an unharmed result. */
function readWorkflowResultErrorMessage(report?: FailedReport | null): string | undefined {
  const result: unknown = report?.result;
  if (!isRecord(result)) return undefined;
  if (result.ok === false && isRecord(result.error)) {
    return readWorkflowErrorDisplayMessage(result.error);
  }
  if (!isRecord(result.data)) return undefined;
  const { errCode, errMessage } = result.data;
  return typeof errCode === "number" && errCode !== 0 ? readTrimmedString(errMessage) : undefined;
}

/** What the result says, else the first failed node, named in brackets. */
export function readWorkflowReportErrorMessage(report?: FailedReport | null): string | undefined {
  const message = readWorkflowResultErrorMessage(report);
  if (message !== undefined) return message;
  const failed = report?.nodes.find(({ status }) => status === "failed");
  if (!failed?.error) return undefined;
  const nodeName = failed.error.nodeName || failed.name;
  return `[${nodeName}] ${readWorkflowErrorDisplayMessage(failed.error)}`;
}
