import { readCurrentTime } from "../../records/index.ts";
import { appendFailureOutputItem, type WorkflowOutputItem } from "../output/index.ts";
import {
  mapConversationRunStatus,
  readLocalRunFailureMessage,
  readOutputItemsFromReport,
  readReportTokenUsage,
  readReportWorkflowError,
  readTerminalWorkflowRunStatus,
} from "../run/index.ts";
import type { LiveRunRecord } from "../types.ts";
import type { AnswerEnd } from "./answer-changes.ts";

/**
 * How a run completes its message: with what it has said, or, after what was shown, with why it has failed. One
 * that broke off, as with a lost server or by its user, has done both.
 */
export function readAnswerEnd(run: LiveRunRecord, shown: WorkflowOutputItem[] = []): AnswerEnd {
  const { report, runId } = run;
  const status = readTerminalWorkflowRunStatus(run) ?? run.status;
  const said = readOutputItemsFromReport(report);
  const hasBrokenOff = status === "aborted" || report?.result?.ok === false;
  const isComplete = status === "success" || (said.length > 0 && !hasBrokenOff);
  const failure = {
    status,
    message: readLocalRunFailureMessage(report, run),
    error: readReportWorkflowError(report),
  };
  return {
    runId,
    items: isComplete ? said : appendFailureOutputItem(said.length > 0 ? said : shown, failure),
    status: mapConversationRunStatus(status),
    tokenUsage: readReportTokenUsage(report),
    updatedAt: readCurrentTime(),
  };
}
