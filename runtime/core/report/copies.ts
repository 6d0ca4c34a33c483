/** Readers of a run get copies, so that nobody outside can change its records. */
import type { WorkflowSerializedError } from "../../base/errors/index.ts";
import type { WorkflowTimerRecord } from "../timers/types.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";
import type { NodeExecutionReport, WorkflowOutputReport } from "./types.ts";

/** How to copy the fields that a shallow copy would share; absent fields stay absent. */
type FieldCopiers<T> = { [Field in keyof T]?: (value: NonNullable<T[Field]>) => T[Field] };

function copyRecord<T extends object>(record: T, copiers: FieldCopiers<T>): T {
  const copy = { ...record };
  for (const field in copiers) {
    const value = record[field];
    if (value !== undefined && value !== null) copy[field] = copiers[field]!(value);
  }
  return copy;
}

const copyFields = <T extends object>(record: T): T => ({ ...record });
const copyDate = (date: Date | string) => new Date(date);

export function cloneNodeMetadata<T extends object>(metadata: T | undefined): T | undefined {
  return metadata && copyFields(metadata);
}

export function cloneError(error: WorkflowSerializedError): WorkflowSerializedError {
  return copyRecord(error, { metadata: copyFields, cause: copyFields });
}

/** `input`, `output` and `executionInfo` may be large and are shared. */
export function cloneNodeExecutionReport(report: NodeExecutionReport): NodeExecutionReport {
  return copyRecord(report, {
    metadata: copyFields,
    startedAt: copyDate,
    endedAt: copyDate,
    error: cloneError,
  });
}

export function cloneOutputReport(report: WorkflowOutputReport): WorkflowOutputReport {
  return copyFields(report);
}

export function cloneTimerRecord(timer: WorkflowTimerRecord): WorkflowTimerRecord {
  return copyRecord(timer, { metadata: copyFields });
}

export function cloneUserInputRequest(request: WorkflowUserInputRequest): WorkflowUserInputRequest {
  return copyRecord(request, {
    params: (params) => params.map(copyFields),
    defaultValues: copyFields,
    metadata: copyFields,
    createdAt: copyDate,
  });
}

/** Answers arrive from outside, with times as texts; the copy holds dates. */
export function cloneUserInputResolved(
  answer: WorkflowUserInputResolved,
): WorkflowUserInputResolved {
  return {
    ...copyRecord(answer, { submittedAt: copyDate, request: cloneUserInputRequest }),
    values: { ...answer.values },
  };
}
