/** What a person at the terminal wants to know beside what a workflow shows. */
import { existsSync } from "node:fs";
import path from "node:path";
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowExecutionReport, WorkflowUserInputResolved } from "orvanta/runner";
import { extractLocaleOption } from "../locale.ts";
import { describeQuestion, quoteArgument } from "./answer-command.ts";

interface EndedRun {
  /** The command line behind the word "run". */
  args: string[];
  workflowDir: string;
  answers: WorkflowUserInputResolved[];
}

/** Why a run has not ended as it should, and what to do. */
export function explainEnd(report: WorkflowExecutionReport, run: EndedRun): string {
  const { runId, conversationId, status, result, failure, stepsLeftBehind } = report;
  const { pendingUserInput: question } = report;
  const { args, workflowDir, answers } = run;
  // `runWorkflow` asks about a successful run only when `stepsLeftBehind` is truthy, so there is a
  // count to tell.
  if (status === "success") return i18n.t("stepsStillRunning", { count: stepsLeftBehind });
  // A waiting run that carries no question falls through to the error lines below.
  if (status === "waiting_for_input" && question) {
    // Read from the whole command line, because `prepareCliInvocation` hands the arguments on
    // without `--locale`.
    const { locale } = extractLocaleOption(process.argv);
    return describeQuestion({ args, locale, runId, conversationId, question, answers });
  }
  // The result's own message comes first, then the outer ones, then the place: "No route", "The
  // shop cannot be reached.", "index.ts:4:7".
  const lines = [result.data.errMessage, ...(failure?.outerMessages ?? [])];
  if (failure?.place) lines.push(failure.place);
  if (!existsSync(path.join(workflowDir, "index.ts"))) {
    lines.push(i18n.t("noProgramInFolder", { ns: "cli", folder: workflowDir }));
  }
  return lines.join("\n");
}

export function tellUnusedArguments(unused: string[], params: WorkflowParamDefinition[]): void {
  const flags = params.flatMap(({ flag, shortFlag }) => [flag, shortFlag]);
  for (const argument of unused) {
    // Splits at the first "=", and the `s` flag lets a value span lines. "--numbers=6 3" gives
    // "--numbers" and "6 3"; "x" doesn't match and leaves `flag` undefined. The check of `flag`
    // below is needed because `flags` may itself hold undefined for a parameter without a short
    // flag.
    const [, flag, value = ""] = /^(-[^=]+)=(.*)$/s.exec(argument) ?? [];
    const text =
      flag && flags.includes(flag)
        ? i18n.t("unusedArgumentForm", {
            ns: "cli",
            argument,
            form: `${flag} ${quoteArgument(value)}`,
          })
        : i18n.t("unusedArgument", { ns: "cli", argument });
    process.stderr.write(`${text}\n`);
  }
}
