/** Local runs in the form in which they are stored: a summary, and the report beside it. */
import { isRecord, readFilledString } from "@orvanta/shared/json";
import { normalizeIsoString } from "@orvanta/shared/records";
import { parseJson } from "./columns.ts";
import {
  hydrateCompactWorkflowExecutionReport,
  isCompactWorkflowExecutionReport,
} from "./compact-reports/index.ts";
import type { LocalRunRecord, LocalRunReport, LocalRunSummary } from "./types.ts";

/** Stands in the run and in its conversation, where neither has anything else to say. */
export const INTERRUPTED_RUN_MESSAGE = "Run interrupted before a final response was saved.";

const LIVE_STATUSES = ["running", "waiting", "waiting_for_input"];

export function isTerminalRunStatus(status: string): boolean {
  return !LIVE_STATUSES.includes(status);
}

/** Repairs what a record must have; its other fields stay as they are. */
export function normalizeRunRecord(
  record: Partial<LocalRunRecord>,
  workflowId: string,
): LocalRunRecord {
  const { args, durationMs, stdout, stderr } = record;
  return {
    ...(record as LocalRunRecord),
    runId: readFilledString(record.runId) ?? `local-${Date.now().toString(36)}`,
    workflowName: readFilledString(record.workflowName) ?? workflowId,
    args: Array.isArray(args) ? args.map(String) : [],
    status: readFilledString(record.status) ?? "failed",
    createdAt: normalizeIsoString(record.createdAt),
    durationMs: Number.isFinite(durationMs) ? durationMs! : 0,
    stdout: typeof stdout === "string" ? stdout : "",
    stderr: typeof stderr === "string" ? stderr : "",
    report: record.report ?? null,
  };
}

/** The JSON text of a record without its report and without the marks that only readers need. */
export function createRunSummaryText(record: LocalRunRecord): string {
  return JSON.stringify({
    ...record,
    clientRequestId: undefined,
    report: undefined,
    reportHydrated: undefined,
    hasLongLogs: undefined,
    localReportStored: undefined,
  });
}

export function parseRunSummary(summaryText: unknown, workflowId: string): LocalRunSummary | null {
  const summary = parseJson(summaryText);
  if (!isRecord(summary)) return null;
  return {
    ...normalizeRunRecord(summary, workflowId),
    report: null,
    reportHydrated: false,
    localReportStored: true,
  };
}

/** Null when the summary or the report can't be read. */
export function parseRunRecord(
  summaryText: unknown,
  reportText: unknown,
  workflowId: string,
): LocalRunRecord | null {
  const summary = parseJson(summaryText);
  const envelope = parseJson(reportText);
  if (!isRecord(summary) || !isCompactWorkflowExecutionReport(envelope)) return null;
  const report = hydrateCompactWorkflowExecutionReport(envelope) as LocalRunReport | null;
  return { ...normalizeRunRecord({ ...summary, report }, workflowId), localReportStored: true };
}
