import { LONGEST_REPORT_LENGTH } from "@orvanta/shared/run-process";
import type { WorkflowExecutionReport } from "../core/report/index.ts";
import { formatSafeJson } from "../core/run/index.ts";

/** The report as one JSON document, whatever values the workflow left in it. */
export function formatWorkflowExecutionJson(report: WorkflowExecutionReport): string {
  const json = formatIfPossible(report);
  if (json !== undefined && json.length <= LONGEST_REPORT_LENGTH) return json;
  console.error(
    "[workflow] The report is too long: it leaves out what the nodes received and gave.",
  );
  const nodes = report.nodes.map(
    ({ input: _input, output: _output, executionInfo: _info, ...node }) => node,
  );
  return formatSafeJson({ ...report, nodes }, 2);
}

/** Nothing where no text could be as long, or hold values within values as deep. */
function formatIfPossible(report: WorkflowExecutionReport): string | undefined {
  try {
    return formatSafeJson(report, 2);
  } catch {
    return undefined;
  }
}
