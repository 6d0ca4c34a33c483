/** How a run ended, read from what its workflow returned or threw and from what it showed. */
import {
  mapErrorTypeToCode,
  readWorkflowErrorMessage,
  type WorkflowSerializedError,
} from "../../base/errors/index.ts";
import { readTimeoutMs } from "../abort/index.ts";
import {
  createWorkflowExecutorOutput,
  mergePayloadFields,
  readPayloadErrCode,
  readPayloadErrMessage,
} from "./output-payload.ts";
import type {
  WorkflowExecutorResult,
  WorkflowOutputReport,
  WorkflowReportedResult,
  WorkflowRunStatus,
} from "./types.ts";

/** A returned code that is not 0 wins; else the outputs decide. */
export function readWorkflowResultErrCode(
  result: WorkflowExecutorResult,
  outputs: WorkflowOutputReport[],
): number {
  if (!result.ok) return mapErrorTypeToCode(result.error.type);
  return readPayloadErrCode(result.data) || mergePayloadFields(readPayloads(outputs)).errCode;
}

export function readWorkflowResultMessage(
  result: WorkflowExecutorResult,
  outputs: WorkflowOutputReport[],
): string | undefined {
  if (!result.ok) return readWorkflowErrorMessage(result.error);
  return (
    readPayloadErrMessage(mergePayloadFields(readPayloads(outputs))) ??
    readPayloadErrMessage(result.data)
  );
}

/** The failure of a run: what it threw, or the non-zero code that it returned or showed. */
export function readWorkflowResultError(
  result: WorkflowExecutorResult,
  outputs: WorkflowOutputReport[],
): WorkflowSerializedError | undefined {
  if (!result.ok) return result.error;
  const errCode = readWorkflowResultErrCode(result, outputs);
  if (errCode === 0) return undefined;
  return {
    type: "workflow_execution",
    message: readWorkflowResultMessage(result, outputs) ?? `Workflow returned errCode ${errCode}.`,
    metadata: { errCode },
  };
}

export function resolveWorkflowResultStatus(
  result: WorkflowExecutorResult,
  outputs: WorkflowOutputReport[],
): "success" | "failed" {
  return readWorkflowResultErrCode(result, outputs) === 0 ? "success" : "failed";
}

export function resolveWorkflowRunStatus(
  result: WorkflowExecutorResult,
  signal: AbortSignal,
  outputs: WorkflowOutputReport[],
): WorkflowRunStatus {
  if (result.ok) return resolveWorkflowResultStatus(result, outputs);
  if (readTimeoutMs(signal) !== undefined) return "timed_out";
  return result.error.type === "execution_aborted" ? "aborted" : "failed";
}

/**
 * The result in the form of the report. When output nodes showed something, the returned value is
 * not shown as well.
 */
export function createReportedWorkflowResult(
  result: WorkflowExecutorResult,
  outputs: WorkflowOutputReport[],
): WorkflowReportedResult {
  const error = readWorkflowResultError(result, outputs);
  return {
    ok: true,
    data: {
      errCode: readWorkflowResultErrCode(result, outputs),
      errMessage: error ? readWorkflowErrorMessage(error) : "",
      output: result.ok
        ? createWorkflowExecutorOutput(outputs.length > 0 ? readPayloads(outputs) : [result.data])
        : null,
    },
  };
}

function readPayloads(outputs: WorkflowOutputReport[]): unknown[] {
  return outputs.map((report) => report.output);
}
