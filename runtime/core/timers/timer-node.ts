/*
 * Lets a workflow program start a timer as a node and end it with a plain function. Neither holds
 * timer state: both hand over to `context.timers` and fail with a `workflow_execution` error when
 * the context has none. What the node returns, or just its id, is what `endTimer` needs later.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import { BaseNode } from "../nodes/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import type {
  WorkflowTimerFinishOptions,
  WorkflowTimerInput,
  WorkflowTimerPayload,
  WorkflowTimerRecord,
} from "./types.ts";

export interface WorkflowTimerNodeOptions {
  name?: string;
  title?: string;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/** Starts a timer that the run shows until `endTimer` ends it. */
export class TimerNode extends BaseNode<WorkflowTimerInput | undefined, WorkflowTimerPayload> {
  readonly title: string;

  constructor(options: WorkflowTimerNodeOptions = {}) {
    const { name = "timer", historyLimit, metadata } = options;
    // Falls back to the name as given, not to its default: `{ name: "build" }` is titled "build",
    // no options give "Timer".
    const title = options.title ?? options.name ?? "Timer";
    super({
      name,
      standardName: "timer",
      historyLimit,
      metadata: { type: "timer", title, ...metadata },
    });
    this.title = title;
  }

  execute(
    input: WorkflowTimerInput | undefined,
    context: WorkflowContext,
  ): Promise<WorkflowTimerPayload> {
    if (!context.timers) {
      throw new WorkflowError({
        type: "workflow_execution",
        message: `Timer node "${this.name}" is used, but no workflow timer context was configured.`,
        nodeName: this.name,
      });
    }
    // The node's title stands in only for a missing one. A blank title is passed on, and the timer
    // context turns it into "Timer".
    const { timerId, title = this.title, metadata } = input ?? {};
    return context.timers.start({ timerId, title, metadata });
  }
}

export function createTimerNode(options?: WorkflowTimerNodeOptions): TimerNode {
  return new TimerNode(options);
}

export async function endTimer(
  timer: WorkflowTimerPayload | string,
  context: WorkflowContext,
  options: WorkflowTimerFinishOptions = {},
): Promise<WorkflowTimerRecord> {
  if (!context.timers) {
    throw new WorkflowError({
      type: "workflow_execution",
      message: "Workflow timer context is not configured.",
    });
  }
  const { status, message, metadata } = options;
  return context.timers.finish({ timer, status, message, metadata });
}
