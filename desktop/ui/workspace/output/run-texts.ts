/** What is said of a run as a whole, beside its output. */
import { readOrvantaI18nDescriptor, translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { readDefaultFailureContentDescriptor } from "../../model/output/index.ts";
import {
  readLocalRunFailureMessage,
  readReportWorkflowError,
  type LocalRunRecord,
} from "../../model/runs/index.ts";

/** The last line of what a stopped process has said; the host writes it. */
const STOPPED_BY_USER = /(^|\n)user_cancelled\s*$/;

/** Why the run has not succeeded, in the user's language where the failure has a translation. */
export function readRunErrorMessage(run: LocalRunRecord): string {
  const { report, status, stderr } = run;
  const isStopped = status === "aborted" && STOPPED_BY_USER.test(stderr);
  const message = isStopped ? "" : readLocalRunFailureMessage(report, run);
  const descriptor =
    readDefaultFailureContentDescriptor(status, message) ??
    readOrvantaI18nDescriptor(readReportWorkflowError(report));
  return translateOrvantaI18nDescriptor(descriptor, message);
}

/** What the process has printed; empty where the error message says it already. */
export function readPrintedText({ report, ...run }: LocalRunRecord): string {
  const printed = [run.stdout, run.stderr.replace(STOPPED_BY_USER, "")]
    .map((text) => text.trim())
    .filter((text) => text !== "")
    .join("\n");
  const isSaid = run.status !== "success" && printed === readLocalRunFailureMessage(report, run);
  return isSaid ? "" : printed;
}
