import { existsSync } from "node:fs";
import path from "node:path";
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
    abortSignal: options.signal,
    breakdown: superviseProcess(),
  });
  if (writeLine) {
    writeLine(formatWorkflowExecutionJson(report));
    divertStandardOutput();
    return getReportExitCode(report);
  }
  if (report.status === "failed") {
    process.stderr.write(`${formatWorkflowExecutionJson(report)}\n`);
  }
  // Whoever reads along finds the reason at the end of a long report, and also without one.
  if (report.status !== "success" && process.stderr.isTTY) {
    process.stderr.write(`\n${explainEnd(report, parsed.workflowDir)}\n`);
  }
  return getReportExitCode(report);
}

function explainEnd({ status, result }: WorkflowExecutionReport, workflowDir: string): string {
  if (status === "waiting_for_input") return i18n.t("waitingForUserInput", { ns: "cli" });
  const reason = result.data.errMessage;
  if (existsSync(path.join(workflowDir, "index.ts"))) return reason;
  return `${reason}\n${i18n.t("noProgramInFolder", { ns: "cli", folder: workflowDir })}`;
}

/** A workflow that goes on without the answer to its question may return as if nothing were open. */
export function getReportExitCode({ status }: WorkflowExecutionReport): number {
  return status === "success" ? 0 : 1;
}
