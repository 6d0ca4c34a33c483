/*
 * Carries a run from its construction to its report. Hooks and timers feed a reporter, which keeps
 * the records and sends events back through `emitRuntimeEvent`, to the layers in order and then to
 * the caller's sink. `finish` derives the status from the result, the signal and those records,
 * and then shuts that path. Much of the code depends on order: what is wired first in the
 * constructor, and what still happens before the run counts as over.
 */
import {
  clearWorkflowTimeout,
  createWorkflowAbortController,
  createWorkflowTimeout,
  readTimeoutMs,
  throwIfAborted,
} from "../abort/index.ts";
import type { NodeExecutionHooks } from "../control-flow/types.ts";
import {
  CallLocations,
  combineNodeExecutionHooks,
  createNodeExecutionReporter,
  type NodeExecutionReporter,
  type WorkflowRuntimeEvent,
  type WorkflowRuntimeEventSink,
} from "../events/index.ts";
import {
  createWorkflowExecutionReport,
  resolveWorkflowRunStatus,
  type WorkflowExecutionReport,
  type WorkflowExecutorResult,
  type WorkflowRunStatus,
} from "../report/index.ts";
import { createWorkflowTimerContext, type WorkflowTimerContext } from "../timers/index.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";
import type { WorkflowRuntimeLayer } from "./layers.ts";
import { createWorkflowRunId } from "./run-id.ts";

export interface WorkflowRuntimeOptions {
  runId?: string;
  workflowName: string;
  /** Places in the sources are told relative to it. */
  sourceFolder?: string;
  onRuntimeEvent?: WorkflowRuntimeEventSink;
  /** Told when a step begins though the run has succeeded; it is left out. */
  onLateStep?(): void;
  abortSignal?: AbortSignal;
  timeoutMs?: number;
  nodeHooks?: NodeExecutionHooks;
  layers?: WorkflowRuntimeLayer[];
}

export interface WorkflowRuntimeFinish {
  result: WorkflowExecutorResult;
  errorPlace?: string;
  definedNodes?: WorkflowExecutionReport["definedNodes"];
  registry?: WorkflowExecutionReport["registry"];
  entrypointId?: string;
  entrypointTitle?: string;
  conversationId?: string;
  tokenUsage?: WorkflowExecutionReport["tokenUsage"];
}

/**
 * One run: its identity, its abort signal and time-out, its observers and its records.
 *
 * Whoever runs a workflow creates a runtime, calls `prepare` and `start`, hands `abortSignal`,
 * `timers` and `runtimeNodeHooks` to the workflow's context, and gets the report from `finish`.
 */
export class WorkflowRuntime {
  readonly runId: string;
  readonly workflowName: string;
  /**
   * Taken at construction, so the reported duration includes the time that the layers need to
   * prepare.
   */
  readonly startedAt = new Date();
  endedAt?: Date;
  readonly callLocations: CallLocations;
  readonly timers: WorkflowTimerContext;
  readonly layers: WorkflowRuntimeLayer[];
  readonly runtimeNodeHooks?: NodeExecutionHooks;
  readonly #onRuntimeEvent?: WorkflowRuntimeEventSink;
  readonly #onLateStep?: () => void;
  readonly #abortController: AbortController;
  readonly #timeout?: NodeJS.Timeout;
  readonly #reporter: NodeExecutionReporter;
  /**
   * Stays "running" until `finish` has worked out the final status.
   */
  #status: WorkflowRunStatus = "running";
  #prepared = false;
  #started = false;
  /**
   * Separate from the status, which is final a little earlier: in between, the events of cleared
   * timers and the terminal event must still get through.
   */
  #isOver = false;

  constructor(options: WorkflowRuntimeOptions) {
    this.runId = options.runId ?? createWorkflowRunId();
    this.workflowName = options.workflowName;
    // The run gets a controller of its own, so `abort` and the time-out can end it without
    // touching the caller's signal.
    this.#abortController = createWorkflowAbortController(options.abortSignal);
    this.layers = options.layers ?? [];
    this.#onRuntimeEvent = options.onRuntimeEvent;
    this.#onLateStep = options.onLateStep;
    this.callLocations = new CallLocations(options.sourceFolder);
    this.#reporter = createNodeExecutionReporter({
      ...this.#run,
      locations: this.callLocations,
      // Leads back through this class instead of straight to the caller's sink; that is how the
      // layers see events and how late ones are held back.
      onRuntimeEvent: (event) => this.emitRuntimeEvent(event),
    });
    this.timers = createWorkflowTimerContext({
      onTimerStart: ({ timer }) => this.#reporter.emitTimerStarted({ ...this.#run, timer }),
      onTimerFinish: ({ timer }) => this.#reporter.emitTimerFinished({ ...this.#run, timer }),
    });
    // The time-out is set here, not in `start`, so preparation uses up part of it.
    this.#timeout = createWorkflowTimeout(options.timeoutMs, this.#abortController);
    // The reporter comes first, so a node is recorded and announced before layers and the caller's
    // hooks hear of it. Layers receive a runtime whose `runtimeNodeHooks` is not set yet; they may
    // keep the runtime, but must not read that field here.
    this.runtimeNodeHooks = combineNodeExecutionHooks(
      this.#reporter.hooks,
      ...this.layers.map((layer) => layer.createNodeHooks?.(this)),
      options.nodeHooks,
    );
  }

  get abortSignal(): AbortSignal {
    return this.#abortController.signal;
  }

  get currentStatus(): WorkflowRunStatus {
    return this.#status;
  }

  get conversationTitle(): string | undefined {
    return this.#reporter.getConversationTitle();
  }

  get #run() {
    return { runId: this.runId, workflowName: this.workflowName };
  }

  /** The first reason stays; the run notices it at its next check of the signal. */
  abort(reason?: unknown): void {
    this.#abortController.abort(reason);
  }

  throwIfAborted(): void {
    throwIfAborted(this.abortSignal, this.workflowName);
  }

  /** Lets the layers prepare, once. */
  async prepare(): Promise<void> {
    if (this.#prepared) return;
    // Set before the first wait, so that an overlapping call can't run the layers twice. Such a
    // call returns without waiting for them.
    this.#prepared = true;
    for (const layer of this.layers) await layer.onBeforeRun?.(this);
  }

  /** Announces the run, once. */
  async start(entrypoint: { id?: string; title?: string } = {}): Promise<void> {
    // Layers are ready before the first event reaches them, even if the caller left out `prepare`.
    await this.prepare();
    if (this.#started) return;
    this.#started = true;
    await this.#reporter.emitWorkflowStarted({
      ...this.#run,
      entrypointId: entrypoint.id,
      entrypointTitle: entrypoint.title,
      startedAt: this.startedAt,
    });
  }

  async emitConversationTitleUpdated(update: {
    conversationId: string;
    title?: string;
    updatedAt: string;
  }): Promise<void> {
    await this.#reporter.emitConversationTitleUpdated({ ...this.#run, ...update });
  }

  async emitTokenUsageUpdated(
    update: Pick<
      Extract<WorkflowRuntimeEvent, { type: "token_usage_updated" }>,
      "conversationId" | "usage" | "updatedAt"
    >,
  ): Promise<void> {
    await this.#reporter.emitTokenUsageUpdated({ ...this.#run, ...update });
  }

  async emitUserInputRequested(request: WorkflowUserInputRequest): Promise<void> {
    await this.#reporter.emitUserInputRequested(request);
  }

  async emitUserInputResolved(answer: WorkflowUserInputResolved): Promise<void> {
    await this.#reporter.emitUserInputResolved(answer);
  }

  /**
   * A failing observer fails whatever emitted the event. What the program has left behind when the run
   * ended waits here for ever: it starts no further node.
   */
  async emitRuntimeEvent(event: WorkflowRuntimeEvent): Promise<void> {
    if (this.#isOver) {
      if (event.type === "node_started" && this.#status === "success") this.#onLateStep?.();
      // Neither resolving nor rejecting, this stops a leftover branch without an error that nobody
      // would handle. A pending promise alone doesn't keep the process alive.
      return new Promise(() => {});
    }
    // One after the other: a slow layer holds up the step that emitted the event, and one that
    // throws keeps it from later layers and the sink.
    for (const layer of this.layers) await layer.onRuntimeEvent?.(event, this);
    await this.#onRuntimeEvent?.(event);
  }

  /** Ends the run: clears its timers, emits the terminal event and returns the report. */
  async finish(options: WorkflowRuntimeFinish): Promise<WorkflowExecutionReport> {
    // Comes first, so that the time-out can't strike while the run is being closed.
    clearWorkflowTimeout(this.#timeout);
    const { result, entrypointId, entrypointTitle, conversationId } = options;
    const { startedAt } = this;
    const endedAt = (this.endedAt = new Date());
    const outputs = this.#reporter.getOutputs();
    const pendingUserInput = this.#reporter.getPendingUserInput();
    // A pending question goes before everything else, even a failed result or an aborted signal.
    const status = pendingUserInput
      ? "waiting_for_input"
      : resolveWorkflowRunStatus(result, this.abortSignal, outputs);
    this.#status = status;

    // Must come before `#isOver` is set. Clearing a timer emits an event, which would otherwise
    // wait for ever and `finish` with it.
    await this.timers.clearRunningTimers();
    // Shared by the terminal event and the report, so the two can't disagree.
    const end = {
      ...this.#run,
      entrypointId,
      entrypointTitle,
      conversationId,
      status,
      startedAt,
      endedAt,
      result,
      outputs,
    };
    // From here until `#isOver` is set there is no `await`, so no leftover branch can start a node
    // between this reading and the end.
    const nodes = this.#reporter.getReports();
    // Called but not awaited yet. The event has to pass the `#isOver` check before the flag is
    // set; waiting here first would let leftover branches emit more while observers handle the
    // end.
    const told = this.#reporter.emitWorkflowFinished({
      ...end,
      timeoutMs: readTimeoutMs(this.abortSignal),
    });
    this.#isOver = true;
    await told;
    const report = createWorkflowExecutionReport({
      ...end,
      errorPlace: options.errorPlace,
      conversationTitle: this.conversationTitle,
      definedNodes: options.definedNodes,
      registry: options.registry,
      nodes,
      pendingUserInput,
      resolvedUserInputs: this.#reporter.getResolvedUserInputs(),
      timers: this.timers.getTimers(),
      tokenUsage: options.tokenUsage,
    });
    // Events no longer get through at this point: a layer that emits one here and waits for it
    // would never let `finish` return.
    for (const layer of this.layers) await layer.onAfterRun?.(report, this);
    return report;
  }
}

export function createWorkflowRuntime(options: WorkflowRuntimeOptions): WorkflowRuntime {
  return new WorkflowRuntime(options);
}
