/*
 * Turns what node executions and the run itself report into runtime events for one sink, and keeps
 * the records from which the run's report is read. A node's start adds a record; its finish
 * completes that same record and may add an output. Records change before the sink is awaited, and
 * reports, outputs and questions are handed out as clones. Memory is held down in two ways: old
 * finished records go in batches, and node data is no longer copied once a run has kept a fixed
 * amount. Counters and records are never reset, so a reporter belongs to one run.
 */
import { KEPT_REPORT_ENTRIES, REPORT_ENTRIES_BATCH } from "@orvanta/shared/run-process";
import { serializeWorkflowError } from "../../base/errors/index.ts";
import { formatBriefJson } from "../../base/safe-json/index.ts";
import type {
  NodeExecutionChunkEvent,
  NodeExecutionEvent,
  NodeExecutionFinishEvent,
  NodeExecutionHooks,
} from "../control-flow/types.ts";
import {
  cloneNodeExecutionReport,
  cloneNodeMetadata,
  cloneOutputReport,
  cloneTimerRecord,
  cloneUserInputRequest,
  cloneUserInputResolved,
  normalizeWorkflowOutputPayload,
  readWorkflowResultError,
  readWorkflowResultMessage,
  type NodeExecutionReport,
  type WorkflowExecutorResult,
  type WorkflowOutputReport,
  type WorkflowRunStatus,
} from "../report/index.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";
import type { CallLocations } from "./call-locations.ts";
import type { WorkflowRuntimeEvent, WorkflowRuntimeEventSink } from "./types.ts";

/**
 * Without a sink the reporter still keeps its records; without `locations` its reports have no
 * call location.
 */
export interface NodeExecutionReporterOptions {
  runId?: string;
  workflowName?: string;
  locations?: CallLocations;
  onRuntimeEvent?: WorkflowRuntimeEventSink;
}

/** How much a run may keep of what its nodes received and gave, in letters of JSON. */
const KEPT_DATA_LENGTH = 25_000_000;

/** The fields of one type of event, without the type itself. */
type EventFields<Type extends WorkflowRuntimeEvent["type"]> = Omit<
  Extract<WorkflowRuntimeEvent, { type: Type }>,
  "type"
>;

/**
 * What the caller knows when a run ends. If `outputs` is given, it takes the place of the
 * collected outputs in the search for an abort reason or an error.
 */
export interface WorkflowFinish {
  runId: string;
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  status: WorkflowRunStatus;
  startedAt: Date;
  endedAt: Date;
  result: WorkflowExecutorResult;
  timeoutMs?: number;
  outputs?: WorkflowOutputReport[];
}

/**
 * The one writer of a run's events, and the keeper of what its report lists.
 *
 * Every operation resolves when the sink has finished with the event, so a slow reader slows the
 * run down instead of filling the memory.
 */
export class NodeExecutionReporter {
  readonly #runId: string;
  readonly #workflowName: string;
  readonly #onRuntimeEvent?: WorkflowRuntimeEventSink;
  readonly #locations?: CallLocations;
  /**
   * By execution id. A Map iterates in the order of insertion, and dropping the oldest reports
   * relies on that.
   */
  readonly #reports = new Map<string, NodeExecutionReport>();
  readonly #outputs: WorkflowOutputReport[] = [];
  /**
   * Counts dropped nodes too, so an order number is never given twice.
   */
  #startedNodes = 0;
  /**
   * Kept apart from the length of `#outputs`, which shrinks when old entries are dropped.
   */
  #finishedOutputs = 0;
  /**
   * Only grows, even when reports are dropped: it limits what the whole run copies, not what is
   * held at the moment.
   */
  #keptDataLength = 0;
  #conversationTitle?: string;
  /** Questions without an answer, by their id. Branches that run side by side may ask one each. */
  readonly #pendingUserInputs = new Map<string, WorkflowUserInputRequest>();
  /** The answers that were used, by the id of their question: a loop may ask the same one for ever. */
  readonly #resolvedUserInputs = new Map<string, WorkflowUserInputResolved>();

  /** What node executions report to. */
  readonly hooks: NodeExecutionHooks = {
    // Arrow functions, so that the hooks still reach this reporter when they are called on their
    // own. Success and error need no hook here, because the finish event carries the status of
    // both.
    onNodeStart: (event) => this.#onNodeStart(event),
    onNodeChunk: (event) => this.#onNodeChunk(event),
    onNodeFinish: (event) => this.#onNodeFinish(event),
  };

  constructor(options: NodeExecutionReporterOptions = {}) {
    this.#runId = options.runId ?? "";
    this.#workflowName = options.workflowName ?? "";
    this.#onRuntimeEvent = options.onRuntimeEvent;
    this.#locations = options.locations;
  }

  getReports(): NodeExecutionReport[] {
    return Array.from(this.#reports.values(), cloneNodeExecutionReport);
  }

  getOutputs(): WorkflowOutputReport[] {
    return this.#outputs.map(cloneOutputReport);
  }

  getConversationTitle(): string | undefined {
    return this.#conversationTitle;
  }

  /** The newest question that has no answer. */
  getPendingUserInput(): WorkflowUserInputRequest | undefined {
    const question = [...this.#pendingUserInputs.values()].at(-1);
    return question && cloneUserInputRequest(question);
  }

  getResolvedUserInputs(): WorkflowUserInputResolved[] {
    return Array.from(this.#resolvedUserInputs.values(), cloneUserInputResolved);
  }

  async emitWorkflowStarted(fields: EventFields<"workflow_started">): Promise<void> {
    await this.#emit({ type: "workflow_started", ...fields });
  }

  /** Emits the terminal event; a run that waits for input has none. */
  async emitWorkflowFinished(finish: WorkflowFinish): Promise<void> {
    const { runId, workflowName, entrypointId, entrypointTitle, endedAt, result } = finish;
    const outputs = finish.outputs ?? this.#outputs;
    // A clock that is set back during the run must not give a negative duration: a start at
    // 10:00:05 and an end at 10:00:03 give 0, not -2000.
    const durationMs = Math.max(0, endedAt.getTime() - finish.startedAt.getTime());
    const run = { runId, workflowName, entrypointId, entrypointTitle, endedAt, durationMs };
    switch (finish.status) {
      case "waiting_for_input":
        return;
      case "success":
        return this.#emit({ type: "workflow_succeeded", ...run });
      case "timed_out":
        // The event needs a number, so the measured duration stands in when no limit was passed.
        return this.#emit({
          type: "workflow_timed_out",
          ...run,
          timeoutMs: finish.timeoutMs ?? durationMs,
        });
      case "aborted":
        return this.#emit({
          type: "workflow_aborted",
          ...run,
          reason: readWorkflowResultMessage(result, outputs) ?? "Workflow execution was aborted.",
        });
      default:
        // The event must carry an error, so one is made from `undefined` if neither the result nor
        // the outputs hold any.
        return this.#emit({
          type: "workflow_failed",
          ...run,
          error: readWorkflowResultError(result, outputs) ?? serializeWorkflowError(undefined),
        });
    }
  }

  async emitConversationTitleUpdated(
    fields: EventFields<"conversation_title_updated">,
  ): Promise<void> {
    // Set before the emit, so a sink that asks for the title gets the new one. An absent title
    // clears it.
    this.#conversationTitle = fields.title;
    await this.#emit({ type: "conversation_title_updated", ...fields });
  }

  async emitTokenUsageUpdated(fields: EventFields<"token_usage_updated">): Promise<void> {
    await this.#emit({ type: "token_usage_updated", ...fields });
  }

  async emitUserInputRequested(request: WorkflowUserInputRequest): Promise<void> {
    // `Map.set` leaves a known key in its old place. The delete moves a question that is asked
    // again to the end: after 1, 2 and 1 once more, 1 is pending.
    this.#pendingUserInputs.delete(request.requestId);
    this.#pendingUserInputs.set(request.requestId, cloneUserInputRequest(request));
    await this.#emit({
      type: "user_input_requested",
      ...this.#run(),
      ...cloneUserInputRequest(request),
    });
  }

  async emitUserInputResolved(answer: WorkflowUserInputResolved): Promise<void> {
    const { requestId } = answer;
    this.#pendingUserInputs.delete(requestId);
    // A later answer to the same question replaces the record but keeps the node count of the
    // first. Answered after 3 starts and again after 7, `startedBefore` stays 3.
    const startedBefore =
      this.#resolvedUserInputs.get(requestId)?.startedBefore ?? this.#startedNodes;
    this.#resolvedUserInputs.set(requestId, { ...cloneUserInputResolved(answer), startedBefore });
    await this.#emit({
      type: "user_input_resolved",
      ...this.#run(),
      ...cloneUserInputResolved(answer),
    });
  }

  async emitTimerStarted(fields: EventFields<"timer_started">): Promise<void> {
    await this.#emit({ type: "timer_started", ...fields, timer: cloneTimerRecord(fields.timer) });
  }

  async emitTimerFinished(fields: EventFields<"timer_finished">): Promise<void> {
    await this.#emit({ type: "timer_finished", ...fields, timer: cloneTimerRecord(fields.timer) });
  }

  async #onNodeStart(event: NodeExecutionEvent): Promise<void> {
    const { location, isInCalledWorkflow } = this.#addReport(event);
    await this.#emit({
      type: "node_started",
      ...this.#run(),
      ...this.#node(event),
      location,
      isInCalledWorkflow,
      startedAt: event.startedAt,
    });
  }

  async #onNodeChunk(event: NodeExecutionChunkEvent): Promise<void> {
    await this.#emit({
      type: "node_chunk",
      ...this.#run(),
      ...this.#node(event),
      chunk: event.chunk,
      chunkOrder: event.chunkOrder,
      timestamp: event.timestamp,
    });
  }

  /**
   * Nothing is awaited before the emit, so the report, the outputs and the counters change in one
   * go, even when branches finish side by side.
   */
  async #onNodeFinish(event: NodeExecutionFinishEvent): Promise<void> {
    const { executionId, nodeName, status, startedAt, endedAt, durationMs, executionInfo } = event;
    const error = event.error && serializeWorkflowError(event.error);

    const report = this.#reports.get(executionId) ?? this.#addUnannouncedReport(event);
    // Read after a missing report was added, so the count includes this node. A node with a higher
    // order started after this one ended.
    const startedByEnd = this.#startedNodes;
    const input = this.#keepAsItIs(event.input);
    // A node that hands back its input is copied and counted once.
    const output = event.output === event.input ? input : this.#keepAsItIs(event.output);
    const data = { input, output, executionInfo };
    // Changes the stored report in place. The end of the status "running" is also what allows the
    // report to be dropped later.
    Object.assign(report, { status, endedAt, durationMs, startedByEnd, ...data });
    if (error) report.error = error;
    if (status === "success" && nodeName === "output" && event.outputVisibility !== "hidden") {
      this.#outputs.push({
        order: (this.#finishedOutputs += 1),
        nodeOrder: report.order,
        nodeName,
        output: normalizeWorkflowOutputPayload(output),
      });
      dropOldest(this.#outputs);
    }

    await this.#emit({
      type: "node_finished",
      ...this.#run(),
      ...this.#node(event),
      // Who follows a run that goes on after an answer has heard of the start under another id.
      location: this.#resolvedUserInputs.size > 0 ? report.location : undefined,
      status,
      startedAt,
      endedAt,
      durationMs,
      input,
      output,
      error,
      executionInfo,
      // Tells those who watch the run live what the report leaves out.
      outputVisibility: event.outputVisibility,
    });
  }

  /** A copy, for the program may go on to change the value. Of a run with very much data, later ones are shared. */
  #keepAsItIs(value: unknown): unknown {
    // Primitives can't change, and functions are passed on as they are; only objects and arrays
    // are copied.
    const isFixed = typeof value !== "object" || value === null;
    if (isFixed || this.#keptDataLength > KEPT_DATA_LENGTH) return value;
    try {
      // The way through JSON detaches the copy from the program's value and shortens bulky parts:
      // a Buffer of 2000 bytes becomes "[Buffer, 2000 bytes]".
      const json = formatBriefJson(value);
      // Added before the check, so the value that crosses the limit is itself shared. With
      // 24,000,000 letters kept and 2,000,000 to come, the sum is 26,000,000, and from this value
      // on no object is copied.
      this.#keptDataLength += json.length;
      return this.#keptDataLength > KEPT_DATA_LENGTH ? value : JSON.parse(json);
    } catch {
      // Too long or too deep for a text: the report copes with that.
      return value;
    }
  }

  #addReport(event: NodeExecutionEvent): NodeExecutionReport {
    const report: NodeExecutionReport = {
      order: (this.#startedNodes += 1),
      executionId: event.executionId,
      name: event.nodeName,
      kind: event.kind,
      metadata: cloneNodeMetadata(event.metadata),
      location: event.callPlace && this.#locations?.read(event.callPlace),
      isInCalledWorkflow: event.isInCalledWorkflow,
      status: "running",
      startedAt: event.startedAt,
    };
    this.#reports.set(event.executionId, report);
    // Done once per batch, so that not every start has to walk through the map.
    if (this.#startedNodes % REPORT_ENTRIES_BATCH === 0) this.#dropOldReports();
    return report;
  }

  #dropOldReports(): void {
    if (this.#reports.size <= KEPT_REPORT_ENTRIES) return;
    // True at one multiple of the batch size at most, which keeps the message from being repeated.
    // If 1000 were kept in batches of 100, it would appear at start 1100 and not at 1200.
    if (this.#startedNodes <= KEPT_REPORT_ENTRIES + REPORT_ENTRIES_BATCH) {
      console.error(
        `[workflow] The report keeps the latest ${KEPT_REPORT_ENTRIES} node executions only.`,
      );
    }
    // Oldest first. Running nodes are passed over, because their finish must still find the
    // report, or it would be taken for one without a start. The map can therefore stay above the
    // limit while many nodes run.
    for (const { executionId, status } of this.#reports.values()) {
      if (this.#reports.size <= KEPT_REPORT_ENTRIES) break;
      if (status !== "running") this.#reports.delete(executionId);
    }
  }

  /**
   * Saves the step of a node whose start was not heard of. It gets the next free order, which
   * reflects when it ended rather than when it began.
   */
  #addUnannouncedReport(event: NodeExecutionEvent): NodeExecutionReport {
    console.error(
      `[workflow] onNodeFinish received for execution "${event.executionId}" (node: "${event.nodeName}") without a prior onNodeStart. This indicates a hook execution order bug.`,
    );
    return this.#addReport(event);
  }

  #run() {
    return { runId: this.#runId, workflowName: this.#workflowName };
  }

  #node({ executionId, nodeName, kind, metadata }: NodeExecutionEvent) {
    return { executionId, nodeName, kind, metadata: cloneNodeMetadata(metadata) };
  }

  /**
   * Waits for whatever the sink returns. If the sink throws, the calling operation rejects, but
   * the records it changed before stay changed.
   */
  async #emit(event: WorkflowRuntimeEvent): Promise<void> {
    await this.#onRuntimeEvent?.(event);
  }
}

/**
 * Lets the list grow a whole batch past the limit before cutting it, since each cut moves the
 * remaining entries. If 1000 were kept in batches of 100, a list of 1099 would stay and one of
 * 1100 would shrink to 1000.
 */
function dropOldest(records: unknown[]): void {
  const excess = records.length - KEPT_REPORT_ENTRIES;
  if (excess >= REPORT_ENTRIES_BATCH) records.splice(0, excess);
}

export function createNodeExecutionReporter(
  options?: NodeExecutionReporterOptions,
): NodeExecutionReporter {
  return new NodeExecutionReporter(options);
}
