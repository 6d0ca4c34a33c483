import { i18n } from "@orvanta/shared/i18n";
import {
  readWorkflowReportErrorMessage,
  removeTerminalCodes,
} from "../../../model/diagnostics/index.ts";
import {
  formatRunFallbackMessage,
  isCancellationReason,
  withFailureDetails,
  type LocalRunRecord,
} from "../../../model/runs/index.ts";

/** Why the run has not succeeded; empty only without a run. */
export function readRunErrorMessage(run?: LocalRunRecord | null): string {
  if (!run) return "";
  const { report, status, stderr, interrupted } = run;
  // What it had come to, such as a question to the user, is not what has ended it.
  if (interrupted) return formatRunFallbackMessage("interrupted");
  const printed = removeTerminalCodes(stderr)
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line !== "");
  const message = readWorkflowReportErrorMessage(report) ?? printed[0];
  // The host notes behind what a process has printed that the user has stopped it.
  const isCancelled = [message, printed.at(-1)].some((text) => isCancellationReason(text));
  if (status === "aborted" && (!message || isCancelled)) return i18n.t("runCancelledFallback");
  return withFailureDetails(message ?? formatRunFallbackMessage(), report);
}
