/** Closes a run that waits for an answer which its user declined to give. Nothing is run for it. */
import { isRecord } from "@orvanta/shared/json";

const CANCELLED_EXIT_CODE = 130;
const CANCELLED_ERROR_CODE = 499;

/** What is read of a stored run; everything else is carried over. */
interface WaitingRunRecord {
  /** ISO-8601 time. */
  createdAt: string;
  durationMs: number;
  resolvedUserInputs?: unknown;
  report?: unknown;
}

export function createCancelledWaitingRunRecord<Run extends WaitingRunRecord>(
  run: Run,
  reason = "user_cancelled",
  endedAt = new Date(),
): Run {
  const startedAt = Date.parse(run.createdAt);
  const durationMs = Math.max(
    0,
    Number.isNaN(startedAt) ? run.durationMs : endedAt.getTime() - startedAt,
  );
  const report = isRecord(run.report) ? run.report : {};
  const answers = chooseAnswers(run.resolvedUserInputs, report.resolvedUserInputs);

  return closeQuestion(
    {
      ...run,
      status: "aborted",
      durationMs,
      stderr: reason,
      exitCode: CANCELLED_EXIT_CODE,
      report: closeQuestion(
        {
          ...report,
          status: "aborted",
          endedAt: endedAt.toISOString(),
          durationMs,
          result: createAbortedResult(report.result, reason),
        },
        answers,
      ),
    },
    answers,
  );
}

/** The record's own answers where at least one can be read, else those of the report as they are. */
function chooseAnswers(recorded: unknown, reported: unknown): unknown[] | undefined {
  const readable = Array.isArray(recorded) ? recorded.filter(isUserInputAnswer) : [];
  if (readable.length > 0) return readable;
  return Array.isArray(reported) && reported.length > 0 ? [...reported] : undefined;
}

/** Whether a run can go on with the answer. */
export function isUserInputAnswer(value: unknown): boolean {
  return (
    isRecord(value) &&
    [value.requestId, value.nodeName, value.submittedAt].every(
      (text) => typeof text === "string",
    ) &&
    isRecord(value.values)
  );
}

function closeQuestion<T extends object>(record: T, answers: unknown[] | undefined): T {
  const closed: Record<string, unknown> = { ...record, resolvedUserInputs: answers };
  delete closed.pendingUserInput;
  if (!answers) delete closed.resolvedUserInputs;
  return closed as T;
}

function createAbortedResult(result: unknown, reason: string): Record<string, unknown> {
  const { data, ...rest } = isRecord(result) ? result : { ok: true };
  return {
    ...rest,
    data: {
      ...(isRecord(data) ? data : { output: null }),
      errCode: CANCELLED_ERROR_CODE,
      errMessage: reason,
    },
  };
}
