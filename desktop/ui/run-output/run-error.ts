import { readOrvantaI18nDescriptor, translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { readDefaultFailureContentDescriptor } from "../output/index.ts";
import {
  readLocalRunFailureMessage,
  readReportWorkflowError,
  type LocalRunRecord,
} from "../runs/index.ts";

/** Why the run has not succeeded, in the user's language where the failure has a translation. */
export function readRunErrorMessage(run: LocalRunRecord): string {
  const { report, status, stderr } = run;
  // The host writes this last, whatever the stopped process has said before.
  const isStoppedByUser = status === "aborted" && stderr.trimEnd().endsWith("user_cancelled");
  const message = isStoppedByUser ? "" : readLocalRunFailureMessage(report, run);
  const descriptor =
    readDefaultFailureContentDescriptor(status, message) ??
    readOrvantaI18nDescriptor(readReportWorkflowError(report));
  return translateOrvantaI18nDescriptor(descriptor, message);
}
