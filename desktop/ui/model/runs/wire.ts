/** Which values from outside are taken for a report, a question or an answer. */
import { isUserInputAnswer } from "@orvanta/shared/cancelled-runs";
import { isRecord } from "@orvanta/shared/json";
import { isRunOpen, isWorkflowRunStatusValue } from "@orvanta/shared/live-runs";
import type { RunReport, UserInputRequest, UserInputResolved } from "./types.ts";

/**
 * A field that is missing reads as undefined and fails. An empty string passes, since the type is
 * what counts here.
 */
function hasTexts(value: Record<string, unknown>, ...fields: string[]): boolean {
  return fields.every((field) => typeof value[field] === "string");
}

/**
 * The order matters: the record test comes before the fields are read, and the status test before
 * isRunOpen, so that it is given a known status. Of nodes and outputs it is asked that they are
 * arrays, not what is in them.
 */
export function isWorkflowExecutionReportWire(value: unknown): value is RunReport {
  return (
    isRecord(value) &&
    hasTexts(value, "runId", "workflowName", "startedAt") &&
    isWorkflowRunStatusValue(value.status) &&
    // A run that goes on has no end yet.
    (isRunOpen({ status: value.status }) || hasTexts(value, "endedAt")) &&
    typeof value.durationMs === "number" &&
    Array.isArray(value.nodes) &&
    Array.isArray(value.outputs)
  );
}

/**
 * An empty params list is accepted.
 */
export function isWorkflowUserInputRequest(value: unknown): value is UserInputRequest {
  return (
    isRecord(value) &&
    hasTexts(value, "requestId", "nodeName", "title", "createdAt") &&
    Array.isArray(value.params)
  );
}

export function isWorkflowUserInputResolved(value: unknown): value is UserInputResolved {
  return isUserInputAnswer(value);
}
