import { LONGEST_REPORT_LENGTH } from "@orvanta/shared/run-process";
import { formatSafeJson } from "../base/safe-json/index.ts";
import type { WorkflowExecutionReport } from "../core/report/index.ts";

/** On a single line, a text of the same length holds several times as many values, and takes as much more memory. */
const LONGEST_LINE_LENGTH = LONGEST_REPORT_LENGTH / 2;

/** What is left out of a report that is too long, one after the other until the rest is short enough. */
const REDUCTIONS: [what: string, reduce: typeof leaveOutNodeData][] = [
  ["what the nodes received and gave", leaveOutNodeData],
  ["what the run has shown", leaveOutOutputs],
];

/** The report as one JSON document, whatever values the workflow left in it. */
export function formatWorkflowExecutionJson(report: WorkflowExecutionReport): string {
  let kept = report;
  for (const [what, reduce] of REDUCTIONS) {
    // Of a document that was handed to a node, most letters are the spaces before its lines.
    const json = formatIfPossible(kept, 2) ?? formatIfPossible(kept);
    if (json !== undefined) return json;
    console.error(`[workflow] The report is too long: it leaves out ${what}.`);
    kept = reduce(kept);
  }
  return formatSafeJson(kept, 2);
}

/** Nothing where the text would be too long, or hold values within values as deep. */
function formatIfPossible(report: WorkflowExecutionReport, indent?: number): string | undefined {
  try {
    const json = formatSafeJson(report, indent);
    // Readers know a report by outer braces that stand alone, and by the id that follows.
    const text = indent ? json : `${json.slice(0, -1).replace('{"runId":', '{\n  "runId": ')}\n}`;
    return text.length > (indent ? LONGEST_REPORT_LENGTH : LONGEST_LINE_LENGTH) ? undefined : text;
  } catch {
    return undefined;
  }
}

function leaveOutNodeData(report: WorkflowExecutionReport): WorkflowExecutionReport {
  const nodes = report.nodes.map(
    ({ input: _input, output: _output, executionInfo: _info, ...node }) => node,
  );
  return { ...report, nodes };
}

function leaveOutOutputs(report: WorkflowExecutionReport): WorkflowExecutionReport {
  const { result } = report;
  return { ...report, outputs: [], result: { ...result, data: { ...result.data, output: null } } };
}
