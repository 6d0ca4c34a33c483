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
import type { RunNodeReport, RunReport } from "../../../model/runs/index.ts";
import { readDefinition, type DiagramDefinitions } from "../details/index.ts";
import { readBranchPaths, readPathId, type DiagramPath } from "./layout.ts";
import { hasCallOf, isCallOf } from "./named-calls.ts";
import { summarizeDiagramRouteStatus } from "./edge-status.ts";
import type { DiagramNodeRun, DiagramUserInput } from "./types.ts";
import {
  createDiagramRuntimeWindow,
  DiagramRuntimeCursor,
  type DiagramRuntimeWindow,
} from "./runtime-cursor.ts";

/** What the run has made of each node that it has come to, by the node's id. */
export type DiagramRunMatch = Map<string, DiagramNodeRun>;

type MatchedRun = Pick<RunReport, "nodes" | "pendingUserInput"> & { status?: string };

export function matchRun(
  run: MatchedRun,
  items: WorkflowStructureTreeItem[],
  definitions: DiagramDefinitions,
): DiagramRunMatch {
  const matcher = new RunMatcher(run, items, definitions);
  matcher.matchItems(items);
  return matcher.matches;
}

class RunMatcher {
  readonly matches: DiagramRunMatch = new Map();
  readonly #cursor: DiagramRuntimeCursor;
  readonly #items: WorkflowStructureTreeItem[];
  readonly #definitions: DiagramDefinitions;
  readonly #pendingUserInput?: DiagramUserInput;
  /** How many loops stand around the step that is matched. */
  #openLoops = 0;

  constructor(
    { nodes, status, pendingUserInput }: MatchedRun,
    items: WorkflowStructureTreeItem[],
    definitions: DiagramDefinitions,
  ) {
    this.#cursor = new DiagramRuntimeCursor(nodes);
    this.#items = items;
    this.#definitions = definitions;
    if (status === "waiting_for_input") this.#pendingUserInput = pendingUserInput;
  }

  /** Every operation answers the most urgent status inside. */
  matchItems(
    items: WorkflowStructureTreeItem[],
    window?: DiagramRuntimeWindow,
  ): DiagramStatus | undefined {
    return summarizeDiagramRouteStatus(items.map((item) => this.#matchItem(item, window)));
  }

  #matchItem(
    item: WorkflowStructureTreeItem,
    window?: DiagramRuntimeWindow,
  ): DiagramStatus | undefined {
    switch (item.kind) {
      case "node": {
        const execution = this.#matchCall(item.callId, item, item, window);
        // The steps of another workflow are not in this diagram.
        if (execution && item.callee === "runWorkflow") {
          this.#cursor.discardBoundaryRemainder(createDiagramRuntimeWindow(execution));
        }
        return this.matches.get(item.callId)?.status;
      }
      case "branch":
        return this.#matchBranch(item, window);
      case "loop":
        return this.#matchLoop(item, window);
      case "sequence":
        return this.matchItems(item.children, window);
    }
  }

  #matchCall(
    id: string,
    call: WorkflowStructureNodeItem,
    item: WorkflowStructureTreeItem,
    window: DiagramRuntimeWindow | undefined,
  ): RunNodeReport | undefined {
    const execution = this.#findQuestion(call, item, window) ?? this.#cursor.consume(call, window);
    if (execution) this.matches.set(id, this.#readNodeRun(call, execution));
    return execution;
  }

  /** A loop shows its first round, unless a later one waits for the user. */
  #findQuestion(
    call: WorkflowStructureNodeItem,
    item: WorkflowStructureTreeItem,
    window: DiagramRuntimeWindow | undefined,
  ): RunNodeReport | undefined {
    const question = this.#pendingUserInput;
    if (!question || this.#openLoops === 0) return undefined;
    return this.#cursor.consume(
      call,
      window,
      (node) => this.#isAsking(call, node, question) && isCallOf(item, node, this.#definitions),
    );
  }

  #matchBranch(
    item: WorkflowStructureBranchItem,
    window?: DiagramRuntimeWindow,
  ): DiagramStatus | undefined {
    const decision = item.source === "if" ? undefined : item.decision;
    const execution = decision && this.#matchCall(item.branchId, decision, item, window);
    const hasNotRun = decision && !execution && this.#cursor.isExact;
    if (hasNotRun) return undefined;
    const paths = readBranchPaths(item);
    // Times are too coarse for it: they would count what has run right behind the decision.
    const isTold = execution && this.#cursor.isExact;
    const inside = isTold ? createDiagramRuntimeWindow(execution) : window;
    const isTaken = this.#findTakenPath(item, execution, inside);
    const statuses = paths.map((path, place) => {
      const status = isTaken(path, place) ? this.matchItems(path.children, inside) : undefined;
      if (status) this.matches.set(readPathId(item, place), { status });
      return status;
    });
    return summarizeDiagramRouteStatus([this.matches.get(item.branchId)?.status, ...statuses]);
  }

  /**
   * Only the path that was taken has run. A decision tells which one it was when it has finished, and a
   * plain if never does. Until then the next step of the run tells, where it has a name that the diagram
   * knows: it stands in the path, or behind all of them. Else it may be any path. Where paths begin alike, the
   * steps after it tell.
   */
  #findTakenPath(
    item: WorkflowStructureBranchItem,
    decision: RunNodeReport | undefined,
    window: DiagramRuntimeWindow | undefined,
  ): (path: DiagramPath, place: number) => boolean {
    const selected = readSelectedRuntimeBranchIndex(decision);
    if (selected !== undefined) {
      return ({ kind }, place) => (selected < 0 ? kind === "else" : selected === place);
    }
    const steps = this.#cursor.lookAhead(window);
    const [next] = steps;
    const definitions = this.#definitions;
    if (!next || !hasCallOf(this.#items, next, definitions)) return () => true;
    const findFitting = (paths: DiagramPath[], step: RunNodeReport) =>
      paths.filter(({ children }) => hasCallOf(children, step, definitions));
    let candidates = findFitting(item.branches, next);
    for (const step of steps) {
      if (candidates.length < 2) break;
      const fitting = findFitting(candidates, step);
      if (fitting.length === 0 || fitting.length === candidates.length) continue;
      // Behind a plain if, the same step may stand once more.
      if (decision || !hasCallOf(this.#items, step, definitions, item)) candidates = fitting;
    }
    return (path) => path === candidates[0];
  }

  /** The other rounds are passed over. */
  #matchLoop(
    item: WorkflowStructureLoopItem,
    window?: DiagramRuntimeWindow,
  ): DiagramStatus | undefined {
    const execution = this.#matchCall(item.loopId, item.decision, item, window);
    if (!execution && this.#cursor.isExact) return undefined;
    const own = execution && createDiagramRuntimeWindow(execution);
    // One that has failed or asks in its first round has finished none, but has gone inside.
    const wasInside =
      readRuntimeLoopIterationCount(execution) !== 0 || execution?.status !== "success";
    this.#openLoops += 1;
    const inside = wasInside ? this.matchItems(item.children, own ?? window) : undefined;
    this.#openLoops -= 1;
    if (own && wasInside) this.#cursor.discardBoundaryRemainder(own);
    if (!execution && inside) this.matches.set(item.loopId, { status: inside });
    return summarizeDiagramRouteStatus([this.matches.get(item.loopId)?.status, inside]);
  }

  #readNodeRun(item: WorkflowStructureNodeItem, execution: RunNodeReport): DiagramNodeRun {
    const { status, durationMs, error } = execution;
    const run = { runtimeNode: execution, durationMs };
    const pendingUserInput = this.#pendingUserInput;
    if (pendingUserInput && this.#isAsking(item, execution, pendingUserInput)) {
      return { ...run, status: "waiting", pendingUserInput };
    }
    return {
      ...run,
      status: diagramStatus(status),
      ...(error && { error: readWorkflowErrorDisplayMessage(error) }),
    };
  }

  /** The question itself goes on running while it waits; what stands around it has failed with it. */
  #isAsking(
    item: WorkflowStructureNodeItem,
    { status, error }: RunNodeReport,
    question: DiagramUserInput,
  ): boolean {
    if (status === "success") return false;
    if (error?.type === "user_input_required") {
      const request = error.metadata?.request;
      if (isRecord(request) && request.requestId === question.requestId) return true;
    }
    const definition = readDefinition(this.#definitions, item);
    return (
      status === "running" &&
      (item.standardName ?? definition?.standardName) === "user-input" &&
      (definition?.configuredName ?? item.nodeId) === question.nodeName
    );
  }
}

/** The place of the path that a decision took, below 0 for its else; none where it took none. */
function readSelectedRuntimeBranchIndex(execution?: RunNodeReport): number | undefined {
  const info = execution?.executionInfo;
  return isRecord(info) ? readNumber(info.selectedBranchIndex) : undefined;
}

export function readRuntimeLoopIterationCount(execution?: RunNodeReport): number | undefined {
  const info = execution?.executionInfo;
  return isRecord(info)
    ? (readNumber(info.iterationCount) ?? readNumber(info.iterations))
    : undefined;
}
