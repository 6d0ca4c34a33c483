import { isatty } from "node:tty";
import { i18n } from "@orvanta/shared/i18n";
import { superviseProcess } from "orvanta/process";
import {
  createCliOutputStreamHooks,
  formatWorkflowExecutionJson,
  runLocalWorkflowWithReport,
  type WorkflowExecutionReport,
} from "orvanta/runner";
import { parseWorkflowArgs } from "./arguments.ts";
import { createLineWriter, divertStandardOutput } from "./line-writer.ts";
import { createDesktopRuntimeEventEmitter } from "./runtime-events.ts";
import { createCliUserInputContext } from "./user-inputs.ts";

/** `run` shows a person what the workflow says; `json` tells a program everything. */
export async function runWorkflow(
  args: string[],
  options: { json: boolean; signal: AbortSignal },
): Promise<number> {
  const { json, resolvedUserInputs, ...parsed } = parseWorkflowArgs(args, options);
  const { env } = process;
  const writeLine = json ? createLineWriter(process.stdout) : undefined;
  const isWatched = !json && process.stderr.isTTY;
  // Only somebody at a terminal presses Ctrl+C; the window ends its runs itself.
  const watch = isatty(0)
    ? (await import("./endless-loops.ts")).watchInterruptsFromOutside()
    : undefined;
  const report = await runLocalWorkflowWithReport({
    ...parsed,
    kvStoreDir: env["WORKFLOW_KV_STORE_DIR"],
    persistentValueStoreDir: env["WORKFLOW_PERSISTENT_VALUE_STORE_DIR"],
    persistentValueWorkflowName: env["WORKFLOW_PERSISTENT_VALUE_WORKFLOW_NAME"],
    fileStoreDir: parsed.fileStoreDir ?? env["WORKFLOW_FILE_STORE_DIR"],
    fileCreateStoreDir: env["WORKFLOW_FILE_CREATE_STORE_DIR"],
    userInput: createCliUserInputContext(resolvedUserInputs, parsed.runId),
    nodeHooks: json ? undefined : createCliOutputStreamHooks(),
    onRuntimeEvent: writeLine && createDesktopRuntimeEventEmitter(writeLine),
    onUnusedArguments: isWatched
      ? async (...unused) => (await loadAdvice()).tellUnusedArguments(...unused)
      : undefined,
    onLateStep: () => console.error(i18n.t("lateSteps", { ns: "cli" })),
    abortSignal: options.signal,
    breakdown: superviseProcess({ owesAnswer: json, isRun: true }),
  });
  watch?.stop();
  if (writeLine) {
    writeLine(formatWorkflowExecutionJson(report));
    divertStandardOutput();
    return getReportExitCode(report);
  }
  if (report.status === "failed") {
    process.stderr.write(`${formatWorkflowExecutionJson(report)}\n`);
  }
  // Programs may read the report of a failure, so without a terminal it stays alone.
  const isExplained = isWatched || report.status !== "failed";
  if (isExplained && (report.status !== "success" || report.stepsLeftBehind)) {
    const { workflowDir } = parsed;
    const { explainEnd } = await loadAdvice();
    const end = explainEnd(report, { args, workflowDir, answers: resolvedUserInputs });
    // Whoever reads along finds the reason at the end of a long report, and also without one.
    process.stderr.write(`\n${end}\n`);
  }
  return getReportExitCode(report);
}

/** Most runs have no need of it. */
const loadAdvice = () => import("./terminal-advice.ts");

/** A workflow that goes on without the answer to its question may return as if nothing were open. */
export function getReportExitCode({ status }: WorkflowExecutionReport): number {
  return status === "success" ? 0 : 1;
}
