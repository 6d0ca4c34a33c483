/*
 * Collects the valid output items of a report, dropping malformed ones. The workflow's return
 * value is consulted only when the output nodes yield none, and only there are bare success items
 * left out.
 */
import { isRecord } from "../../json/index.ts";
import { isWorkflowOutputItem, type WorkflowOutputItem } from "../../output-items/index.ts";
import type { RunReport } from "../types.ts";
import { readReportPayload } from "./status.ts";

/** The items of the output nodes, or what the workflow returned unless it only says that all went well. */
export function readOutputItemsFromReport(report?: RunReport | null): WorkflowOutputItem[] {
  const shown = (report?.outputs ?? []).flatMap(({ output }) => readItems(output));
  if (shown.length > 0) return shown;
  return readItems(readReportPayload(report).output).filter(
    ({ content }) => !isBareSuccess(content),
  );
}

function isBareSuccess(content: unknown): boolean {
  if (!isRecord(content)) return false;
  const { errCode, errMessage = "", ...others } = content;
  // An errCode of 0 with a missing or empty errMessage is bare; one more key, even output: null,
  // keeps the item.
  return errCode === 0 && errMessage === "" && Object.keys(others).length === 0;
}

function readItems(payload: unknown): WorkflowOutputItem[] {
  return isRecord(payload) && Array.isArray(payload.items)
    ? payload.items.filter(isWorkflowOutputItem)
    : [];
}
