/** How a run stands: only one that has ended keeps its status whatever comes later. */
import { isRecord, readNumber } from "../../json/index.ts";
import type { WorkflowRunStatus } from "orvanta";
import type {
  ConversationMessageStatus,
  LiveRunRecord,
  RunReport,
  RuntimeEvent,
} from "../types.ts";

const RUN_STATUSES: unknown[] = [
  "running",
  "waiting_for_input",
  "success",
  "failed",
  "aborted",
  "timed_out",
] satisfies WorkflowRunStatus[];

/** How the run stands after an event; the other events say nothing of it. */
export const EVENT_STATUSES: { [Type in RuntimeEvent["type"]]?: WorkflowRunStatus } = {
  workflow_started: "running",
  node_started: "running",
  node_chunk: "running",
  node_finished: "running",
  user_input_requested: "waiting_for_input",
  user_input_resolved: "running",
  workflow_succeeded: "success",
  workflow_failed: "failed",
  workflow_aborted: "aborted",
  workflow_timed_out: "timed_out",
};

export function isWorkflowRunStatusValue(value: unknown): value is WorkflowRunStatus {
  return RUN_STATUSES.includes(value);
}

/** Whether the run goes on, or will as soon as it has its answer. */
export function isRunOpen({ status }: { status: string }): boolean {
  return status === "running" || status === "waiting_for_input";
}

/** What a report tells of the end. */
type ReportEnd = Pick<RunReport, "status" | "result">;

/** The record `data` of the report's result. */
export function readReportPayload(report?: ReportEnd | null): Record<string, unknown> {
  const result: unknown = report?.result;
  return isRecord(result) && isRecord(result.data) ? result.data : {};
}

function readReportErrCode(report?: ReportEnd | null): number {
  return readNumber(readReportPayload(report).errCode) ?? 0;
}

/** The status of a run that has ended; a success with an error code is a failure. */
function readReportWorkflowRunStatus(report?: ReportEnd | null): WorkflowRunStatus | undefined {
  const status = report?.status;
  if (!isWorkflowRunStatusValue(status) || isRunOpen({ status })) return undefined;
  return status === "success" && readReportErrCode(report) !== 0 ? "failed" : status;
}

export function readTerminalWorkflowRunStatus(
  run: Pick<LiveRunRecord, "status"> & { report: ReportEnd },
): WorkflowRunStatus | undefined {
  const { status, report } = run;
  const isEnded = isWorkflowRunStatusValue(status) && !isRunOpen(run);
  if (isEnded && status !== "success") return status;
  return readReportWorkflowRunStatus(report) ?? (isEnded ? status : undefined);
}

/** How a run counts in lists: one that reports an error code has failed, whatever its process says. */
export function readRunEnd(
  run: Pick<LiveRunRecord, "status" | "exitCode" | "report">,
): Pick<LiveRunRecord, "status" | "exitCode"> {
  const { exitCode, report } = run;
  const status = readTerminalWorkflowRunStatus(run);
  if (!status) return { status: run.status, exitCode };
  const failure = exitCode || readReportErrCode(report) || 1;
  return { status, exitCode: status === "success" ? 0 : failure };
}

/** The status of the assistant message that a run answers in. */
export function mapConversationRunStatus(status: string): ConversationMessageStatus {
  if (status === "success") return "success";
  return isRunOpen({ status }) ? "running" : "failed";
}
