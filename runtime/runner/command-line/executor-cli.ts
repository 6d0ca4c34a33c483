/*
 * Turns command-line arguments into either a workflow run or a printed structure, and the outcome
 * into text and an exit code. `runExecutorCli` picks the path by the first argument. A run ends in
 * a report, also when the name is missing, and is written to standard output as JSON on request,
 * or to standard error when it failed. The structure path throws for a missing name instead, and
 * `runStructureCli` prints that error as a structure without content.
 */
import {
  createWorkflowFailure,
  readPublicErrorMessage,
  WorkflowError,
} from "../../base/errors/index.ts";
import {
  createWorkflowExecutionReport,
  type WorkflowExecutionReport,
} from "../../core/report/index.ts";
import { createWorkflowRunId } from "../../core/run/index.ts";
import {
  createCliOutputStreamHooks,
  formatWorkflowExecutionJson,
  runWorkspaceWorkflowWithReport,
  type WorkflowRunOptions,
} from "../index.ts";
import { exitWhenRead, superviseProcess } from "../process.ts";
import {
  inspectWorkspaceWorkflowStructure,
  type WorkflowProjectStructure,
} from "../structure/index.ts";
import { parseExecutorCliArguments, splitWorkflowArguments } from "./arguments.ts";

/**
 * The library started as a program: `node <library> <workflow> [arguments]` runs a workflow of the
 * workspace in the working directory, `--structure <workflow>` prints what it consists of.
 */
export async function runExecutorCli(args = process.argv.slice(2)): Promise<void> {
  if (args[0] === "--structure") {
    // The answer is JSON anyway, so the flag is dropped wherever it stands; otherwise `--structure
    // --json demo` would take `--json` for the name.
    runStructureCli(args.slice(1).filter((argument) => argument !== "--json"));
    return;
  }
  // Starts as a failure: only a report with status `success` sets it to 0, so a thrown error or
  // any other status ends with 1.
  let exitCode = 1;
  try {
    const { json, argv } = parseExecutorCliArguments(args);
    const nodeHooks = json ? undefined : createCliOutputStreamHooks();
    const report = await runWorkspaceWorkflowReportFromCli(argv, {
      nodeHooks,
      breakdown: superviseProcess({ owesAnswer: json, isRun: true }),
    });
    if (json) process.stdout.write(`${formatWorkflowExecutionJson(report)}\n`);
    else if (report.status === "failed") {
      process.stderr.write(`${formatWorkflowExecutionJson(report)}\n`);
    }
    if (report.status === "success") exitCode = 0;
  } catch (error) {
    process.stderr.write(`${readPublicErrorMessage(error)}\n`);
  }
  // Stands after the `catch`, so that a finished run and a caught error both leave through here
  // with their exit code.
  await exitWhenRead(exitCode);
}

export async function runWorkspaceWorkflowReportFromCli(
  argv: string[],
  options: Pick<
    WorkflowRunOptions,
    "entrypointId" | "nodeHooks" | "onDefinedNodes" | "breakdown"
  > = {},
): Promise<WorkflowExecutionReport> {
  const { workflowName, entrypointId, args } = splitWorkflowArguments(argv);
  // A name of nothing but spaces counts as missing. The caller gets a failed report, not an
  // exception.
  if (!workflowName?.trim()) return createMissingNameReport();
  const { env } = process;
  // The entrypoint in the options wins over the one in the arguments. The store folders come from
  // the environment only.
  return runWorkspaceWorkflowWithReport({
    workflowName,
    args,
    entrypointId: options.entrypointId ?? entrypointId,
    kvStoreDir: env.WORKFLOW_KV_STORE_DIR,
    persistentValueStoreDir: env.WORKFLOW_PERSISTENT_VALUE_STORE_DIR,
    persistentValueWorkflowName: env.WORKFLOW_PERSISTENT_VALUE_WORKFLOW_NAME,
    nodeHooks: options.nodeHooks,
    onDefinedNodes: options.onDefinedNodes,
    breakdown: options.breakdown,
  });
}

function createMissingNameReport(): WorkflowExecutionReport {
  // One instant serves as both start and end, for nothing ran.
  const now = new Date();
  return createWorkflowExecutionReport({
    runId: createWorkflowRunId(),
    workflowName: "",
    startedAt: now,
    endedAt: now,
    status: "failed",
    result: createWorkflowFailure(
      new WorkflowError({
        type: "input_validation",
        message: "Missing workflow name. Usage: pnpm workflow <workflow-name> [...args]",
      }),
    ),
    nodes: [],
  });
}

export function inspectWorkspaceWorkflowStructureFromCli([
  workflowName,
]: string[]): WorkflowProjectStructure {
  if (workflowName?.trim()) return inspectWorkspaceWorkflowStructure({ workflowName });
  throw new WorkflowError({
    type: "input_validation",
    message: "Missing workflow directory. Usage: orvanta structure <workflow-dir>",
  });
}

function runStructureCli(args: string[]): void {
  try {
    const structure = inspectWorkspaceWorkflowStructureFromCli(args);
    process.stdout.write(`${JSON.stringify(structure, null, 2)}\n`);
    // Sets the code without ending the process, so output still being written isn't cut off.
    process.exitCode = 0;
  } catch (error) {
    // Goes to standard output like a result does, so a reader finds JSON there in both cases and
    // tells them apart by the exit code or the content.
    process.stdout.write(`${formatWorkflowStructureError(args[0], error)}\n`);
    process.exitCode = 1;
  }
}

/** A structure without content that carries the failure; readers know it by its missing project type. */
export function formatWorkflowStructureError(workflowName = "", error: unknown): string {
  const structure = {
    workflow: { name: workflowName },
    definitions: { nodes: {}, apiCalls: [], variables: {} },
    execution: { kind: "sequence", children: [] },
    diagnostics: { warnings: [], violations: [], error: createWorkflowFailure(error).error },
  };
  return JSON.stringify(structure, null, 2);
}
