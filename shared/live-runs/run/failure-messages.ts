/** What to tell the user of a failure, found in whatever the run reported. */
import { isRecord, readFilledString, readNumber, readTrimmedString } from "../../json/index.ts";
import { readReportPayload } from "./status.ts";
import type { LiveRunRecord, RunReport, RuntimeEvent } from "../types.ts";

const UNKNOWN_FAILURE = "Workflow execution failed.";

/** The innermost cause says what went wrong; the errors around it only say where it arrived. */
export function readWorkflowErrorMessage(value: unknown): string | undefined {
  if (!isRecord(value)) return readTrimmedString(value);
  return readWorkflowErrorCauseMessage(value.cause) ?? readOwnMessage(value);
}

/** Like `readWorkflowErrorMessage`, with the status and address that a request failed with. */
function readWorkflowErrorCauseMessage(value: unknown): string | undefined {
  const message = readWorkflowErrorMessage(value);
  if (!message || !isRecord(value)) return message;
  const statusCode = readNumber(value.statusCode);
  const details = [
    statusCode === undefined ? undefined : `status ${statusCode}`,
    readFilledString(value.url),
  ].filter((detail) => detail !== undefined);
  return details.length === 0 ? message : `${message} (${details.join(", ")})`;
}

function readOwnMessage({ message, errMessage, error }: Record<string, unknown>) {
  return readTrimmedString(message) ?? readTrimmedString(errMessage) ?? readTrimmedString(error);
}

export function readReportErrMessage(report?: RunReport | null): string | undefined {
  if (!report) return undefined;
  const payload = readReportPayload(report);
  const output = isRecord(payload.output) ? payload.output : {};
  const result: Record<string, unknown> = isRecord(report.result) ? report.result : {};
  return (
    readTrimmedString(payload.errMessage) ??
    readTrimmedString(output.errMessage) ??
    readWorkflowErrorMessage(result.error) ??
    readTrimmedString(result.errMessage) ??
    readTrimmedString(result.message) ??
    readFailedNodeMessage(report) ??
    readTrimmedString(report.runner?.stderr) ??
    readTrimmedString(report.runner?.stdout)
  );
}

function readFailedNodeMessage({ nodes }: RunReport): string | undefined {
  const failed = nodes.find(
    ({ status, error }) => status === "failed" && readWorkflowErrorMessage(error) !== undefined,
  );
  return readWorkflowErrorMessage(failed?.error);
}

/** The error itself, which may carry a translated message. */
export function readReportWorkflowError(report?: RunReport | null): unknown {
  const result: unknown = report?.result;
  if (isRecord(result) && isRecord(result.error)) return result.error;
  return report?.nodes.find(({ status, error }) => status === "failed" && error)?.error;
}

export function readLocalRunFailureMessage(
  report: RunReport | null | undefined,
  localRun: Pick<LiveRunRecord, "stdout" | "stderr">,
): string {
  const { stdout, stderr } = localRun;
  return readReportErrMessage(report) ?? (stderr.trim() || stdout.trim() || UNKNOWN_FAILURE);
}

export function readRuntimeFailureMessage(event: RuntimeEvent): string {
  switch (event.type) {
    case "workflow_aborted":
      return event.reason;
    case "workflow_timed_out":
      return `Workflow timed out after ${event.timeoutMs}ms.`;
    case "workflow_failed":
      return readWorkflowErrorMessage(event.error) ?? UNKNOWN_FAILURE;
    default:
      return UNKNOWN_FAILURE;
  }
}

/** Behind the message stands what was said around it, and the place in the author's own sources. */
export function withFailureDetails(
  message: string,
  { failure }: Pick<RunReport, "failure">,
): string {
  const { outerMessages = [], place } = failure ?? {};
  return [message, ...outerMessages, ...(place ? [place] : [])].join("\n");
}
