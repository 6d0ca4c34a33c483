import { isRecord } from "../../json/index.ts";
import { isWorkflowOutputItem, type WorkflowOutputItem } from "../../output-items/index.ts";
import type { RunReport } from "../types.ts";
import { readReportPayload } from "./status.ts";

/** The items of the output nodes, or those that the workflow returned. */
export function readOutputItemsFromReport(report?: RunReport | null): WorkflowOutputItem[] {
  const shown = (report?.outputs ?? []).flatMap(({ output }) => readItems(output));
  return shown.length > 0 ? shown : readItems(readReportPayload(report).output);
}

function readItems(payload: unknown): WorkflowOutputItem[] {
  return isRecord(payload) && Array.isArray(payload.items)
    ? payload.items.filter(isWorkflowOutputItem)
    : [];
}
