import { createWorkflowFailure, readPublicErrorMessage } from "../base/errors/index.ts";
import { createAbortedWorkflowResult } from "../core/abort/index.ts";
import type {
  WorkflowDefinedNode,
  WorkflowExecutionReport,
  WorkflowExecutorResult,
  WorkflowRegistryReport,
} from "../core/report/index.ts";
import {
  createExecutionLimitLayer,
  createWorkflowRuntime,
  type WorkflowContext,
  type WorkflowRuntime,
} from "../core/run/index.ts";
import {
  inspectWorkflowScripts,
  readWorkflowScripts,
  type WorkflowStructureViolation,
} from "../inspection/index.ts";
import { readConversationId } from "./conversation-id.ts";
import { loadWorkflowExecution, type LoadedWorkflowExecution } from "./load-execution.ts";
import type { WorkflowLocation } from "./location.ts";
import { diagnoseModuleImportError } from "./missing-module.ts";
import type { WorkflowRunOptions } from "./options.ts";
import { createResumeAwareRuntimeEventHandler, readResumeRequestId } from "./resume-filter.ts";

interface WorkflowProject {
  workflowName: string;
  /** The folder that source locations are told relative to. */
  cwd: string;
  /** Fails when there is no such workflow. */
  locate(): WorkflowLocation;
}

/** What the report tells of a run, as far as the run came. */
export interface RunProgress {
  workflowDir?: string;
  definedNodes?: WorkflowDefinedNode[];
  loaded?: LoadedWorkflowExecution;
  registry?: WorkflowRegistryReport[];
  context?: WorkflowContext;
  errorPlace?: string;
}

/**
 * One run from its first check to its report. Whatever fails on the way becomes the run's result;
 * only observers that fail at the very end make the call itself fail.
 */
export async function runProjectWithReport(
  project: WorkflowProject,
  options: WorkflowRunOptions,
): Promise<WorkflowExecutionReport> {
  const { workflowName } = project;
  let hasLateStep = false;
  const runtime = createWorkflowRuntime({
    runId: options.runId,
    workflowName,
    sourceFolder: project.cwd,
    onRuntimeEvent: createResumeAwareRuntimeEventHandler(
      options.onRuntimeEvent,
      readResumeRequestId(options.userInput),
    ),
    onLateStep() {
      if (!hasLateStep && !mayHaveRace(progress.workflowDir!)) options.onLateStep?.();
      hasLateStep = true;
    },
    abortSignal: options.abortSignal,
    timeoutMs: options.timeoutMs,
    nodeHooks: options.nodeHooks,
    layers: [createExecutionLimitLayer(options), ...(options.layers ?? [])],
  });

  const progress: RunProgress = {};
  let result: WorkflowExecutorResult;
  try {
    const run = runWorkflowOfProject(project, options, runtime, progress);
    result = await (options.breakdown ? Promise.race([run, options.breakdown]) : run);
  } catch (error) {
    const { loaded, workflowDir } = progress;
    if (workflowDir && !runtime.abortSignal.aborted) {
      const { tellErrorPlace } = await import("./error-place.ts");
      progress.errorPlace ??= tellErrorPlace(error, workflowDir);
    }
    // An observer that fails here must not hide why the run did; the report tells that.
    await runtime.start(readEntrypoint(loaded)).catch(() => {});
    const diagnosis = workflowDir && diagnoseModuleImportError(error, workflowDir, workflowName);
    const message = readPublicErrorMessage(error) ?? "";
    // Which file has the import.
    if (diagnosis && !diagnosis.message.startsWith(message)) console.error(`[workflow] ${message}`);
    result = runtime.abortSignal.aborted
      ? createAbortedWorkflowResult(runtime.abortSignal, workflowName)
      : createWorkflowFailure(diagnosis || error);
    // What the program has left behind ends at its next check.
    runtime.abort(error);
  }
  const { definedNodes, loaded, registry, context, errorPlace } = progress;
  const report = await runtime.finish({
    result,
    errorPlace,
    definedNodes,
    registry,
    entrypointId: loaded?.entrypointId,
    entrypointTitle: loaded?.entrypointTitle,
    conversationId:
      context?.conversation?.conversationId ??
      options.conversationId ??
      (result.ok ? readConversationId(result.data) : undefined),
    tokenUsage: createTokenUsageReport(context),
  });
  const stepsLeft = report.nodes.filter(({ status }) => status === "running").length;
  if (report.status === "success" && stepsLeft > 0 && !mayHaveRace(progress.workflowDir!)) {
    report.stepsLeftBehind = stepsLeft;
  }
  return report;
}

/** Whoever loses a race is left behind on purpose. */
function mayHaveRace(workflowDir: string): boolean {
  try {
    const scripts = readWorkflowScripts(workflowDir);
    return scripts.some(({ text }) => /\bPromise\.(race|any)\b/.test(text));
  } catch {
    return true; // The run is over, and its report matters more.
  }
}

async function runWorkflowOfProject(
  project: WorkflowProject,
  options: WorkflowRunOptions,
  runtime: WorkflowRuntime,
  progress: RunProgress,
): Promise<WorkflowExecutorResult> {
  const { workflowName, cwd } = project;
  await runtime.prepare();
  runtime.throwIfAborted();

  const location = project.locate();
  const { workflowDir } = location;
  progress.workflowDir = workflowDir;
  const scripts = inspectWorkflowScripts({ cwd, workflowName, workflowDir });
  progress.definedNodes = scripts.definedNodes;
  runtime.callLocations.addSources(scripts.sources);
  await options.onDefinedNodes?.({ workflowName, workflowDir, nodes: scripts.definedNodes });
  if (scripts.violations.length > 0) await refuse(project, progress, scripts.violations);
  runtime.throwIfAborted();

  const loaded = await loadWorkflowExecution(location, workflowName, options.entrypointId);
  progress.loaded = loaded;
  await runtime.start(readEntrypoint(loaded));
  // By now the first event is out; what only the rest of the run needs did not delay it.
  const { runExecution } = await import("./run-execution.ts");
  return runExecution(runtime, workflowDir, loaded, options, progress);
}

async function refuse(
  { workflowName }: WorkflowProject,
  progress: RunProgress,
  violations: WorkflowStructureViolation[],
): Promise<never> {
  const { assertSyntax, createRefusal, describeViolation } = await import("./refusal.ts");
  assertSyntax(workflowName, progress.workflowDir!);
  const objections = violations.map(describeViolation);
  for (const objection of objections) console.error(`[workflow] ${objection}`);
  progress.errorPlace = objections.join("\n");
  throw createRefusal(workflowName, violations);
}

function readEntrypoint(loaded: LoadedWorkflowExecution | undefined) {
  return { id: loaded?.entrypointId, title: loaded?.entrypointTitle };
}

function createTokenUsageReport(
  context: WorkflowContext | undefined,
): WorkflowExecutionReport["tokenUsage"] {
  const tokenUsage = context?.tokenUsage;
  if (!tokenUsage?.enabled) return undefined;
  return { enabled: true, display: tokenUsage.display, run: tokenUsage.getRunUsage() };
}
