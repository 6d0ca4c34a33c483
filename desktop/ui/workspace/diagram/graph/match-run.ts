/** Lays a run onto the steps of its workflow. */
import { isRecord, readNumber } from "@orvanta/shared/json";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureLoopItem,
  WorkflowStructureNodeItem,
  WorkflowStructureTreeItem,
} from "orvanta";
import {
  diagramStatus,
  readWorkflowErrorDisplayMessage,
  type DiagramStatus,
} from "../../../model/diagnostics/index.ts";
import {
  isWorkflowUserInputRequest,
  type RunNodeReport,
  type RunReport,
} from "../../../model/runs/index.ts";
import { readDefinition, type DiagramDefinitions } from "../details/index.ts";
import { formatStructureLocation } from "../texts/index.ts";
import type { CallExecutions } from "./call-executions.ts";
import { readBranchPaths, readPathId } from "./layout.ts";
import { summarizeDiagramRouteStatus } from "./edge-status.ts";
import type { DiagramNodeRun, DiagramUserInput } from "./types.ts";

/** What the run has made of each node that it has come to, by the node's id. */
export type DiagramRunMatch = Map<string, DiagramNodeRun>;

interface MatchedRun extends Pick<RunReport, "pendingUserInput"> {
  status?: string;
  /** Whether the steps are those of one workflow. What it calls shows as the step that calls it. */
  isEntrypoint: boolean;
}

export function matchRun(
  run: MatchedRun,
  executions: CallExecutions,
  items: WorkflowStructureTreeItem[],
  definitions: DiagramDefinitions,
): DiagramRunMatch {
  const matcher = new RunMatcher(run, executions, definitions);
  matcher.matchItems(items);
  return matcher.matches;
}

class RunMatcher {
  readonly matches: DiagramRunMatch = new Map();
  readonly #executions: CallExecutions;
  readonly #definitions: DiagramDefinitions;
  readonly #isEntrypoint: boolean;
  readonly #pendingUserInput?: DiagramUserInput;
  /** How the run has ended, if it has. */
  readonly #end?: "success" | "failed";

  constructor(
    { status, pendingUserInput, isEntrypoint }: MatchedRun,
    executions: CallExecutions,
    definitions: DiagramDefinitions,
  ) {
    this.#executions = executions;
    this.#definitions = definitions;
    this.#isEntrypoint = isEntrypoint;
    if (status === "waiting_for_input") this.#pendingUserInput = pendingUserInput;
    const runStatus = diagramStatus(status);
    if (runStatus === "success" || runStatus === "failed") this.#end = runStatus;
  }

  /** Every operation answers the most urgent status inside. */
  matchItems(items: WorkflowStructureTreeItem[]): DiagramStatus | undefined {
    return summarizeDiagramRouteStatus(items.map((item) => this.#matchItem(item)));
  }

  #matchItem(item: WorkflowStructureTreeItem): DiagramStatus | undefined {
    switch (item.kind) {
      case "node":
        return this.#matchCall(item.callId, item);
      case "branch":
        return this.#matchBranch(item);
      case "loop":
        return this.#matchLoop(item);
      case "sequence":
        return this.matchItems(item.children);
    }
  }

  /** A step shows the first execution that it had, unless a later one waits for the user, goes on or has failed. */
  #matchCall(id: string, call: WorkflowStructureNodeItem): DiagramStatus | undefined {
    const started = (this.#executions.get(formatStructureLocation(call.location)) ?? []).filter(
      ({ isInCalledWorkflow }) => !isInCalledWorkflow || !this.#isEntrypoint,
    );
    const executions = this.#end ? closeExecutions(started, this.#end) : started;
    const execution =
      executions.find((candidate) => this.#readQuestion(call, candidate)) ??
      executions.find(({ status }) => status === "running") ??
      executions.find(({ status }) => status === "failed") ??
      executions[0];
    if (!execution) return undefined;
    const run = this.#readNodeRun(call, execution);
    this.matches.set(id, run);
    return run.status;
  }

  #matchBranch(item: WorkflowStructureBranchItem): DiagramStatus | undefined {
    const own = item.source === "if" ? undefined : this.#matchCall(item.branchId, item.decision);
    const paths = readBranchPaths(item).map(({ children }, place) => {
      const status = this.matchItems(children);
      if (status) this.matches.set(readPathId(item, place), { status });
      return status;
    });
    return summarizeDiagramRouteStatus([own, ...paths]);
  }

  #matchLoop(item: WorkflowStructureLoopItem): DiagramStatus | undefined {
    const own = this.#matchCall(item.loopId, item.decision);
    const inside = this.matchItems(item.children);
    if (!own && inside) this.matches.set(item.loopId, { status: inside });
    return summarizeDiagramRouteStatus([own, inside]);
  }

  #readNodeRun(item: WorkflowStructureNodeItem, execution: RunNodeReport): DiagramNodeRun {
    const { status, durationMs, error } = execution;
    const run = { runtimeNode: execution, durationMs };
    const pendingUserInput = this.#readQuestion(item, execution);
    if (pendingUserInput) return { ...run, status: "waiting", pendingUserInput };
    return {
      ...run,
      status: diagramStatus(status),
      ...(error && { error: readWorkflowErrorDisplayMessage(error) }),
    };
  }

  /**
   * The question that an execution waits with. Its own node goes on running; what stands around that has failed
   * with the question, which need not be the run's: that is the last one of those asked side by side.
   */
  #readQuestion(
    item: WorkflowStructureNodeItem,
    { status, error }: RunNodeReport,
  ): DiagramUserInput | undefined {
    const question = this.#pendingUserInput;
    if (!question || status === "success") return undefined;
    const request = error?.type === "user_input_required" ? error.metadata?.request : undefined;
    if (isWorkflowUserInputRequest(request)) return request;
    const definition = readDefinition(this.#definitions, item);
    const isOwnNode =
      status === "running" &&
      (item.standardName ?? definition?.standardName) === "user-input" &&
      (definition?.configuredName ?? item.nodeId) === question.nodeName;
    return isOwnNode ? question : undefined;
  }
}

/**
 * A report leaves steps as they were when the run ended. What a successful run has left behind counts as not begun;
 * in any other, it has failed, and so has what waited for an answer.
 */
function closeExecutions(executions: RunNodeReport[], end: "success" | "failed"): RunNodeReport[] {
  if (end === "success") return executions.filter(({ status }) => status !== "running");
  return executions.map((execution) =>
    execution.status === "running" || execution.error?.type === "user_input_required"
      ? { ...execution, status: "failed", error: undefined }
      : execution,
  );
}

export function readRuntimeLoopIterationCount(execution?: RunNodeReport): number | undefined {
  const info = execution?.executionInfo;
  return isRecord(info)
    ? (readNumber(info.iterationCount) ?? readNumber(info.iterations))
    : undefined;
}
