import type { WorkflowExecutionReport } from "../report/index.ts";
import { createSafeJsonReplacer } from "../run/index.ts";

/** The report as one JSON document, whatever values the workflow left in it. */
export function formatWorkflowExecutionJson(report: WorkflowExecutionReport): string {
  return JSON.stringify(report, createSafeJsonReplacer(), 2);
}
