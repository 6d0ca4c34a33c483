import { readTrimmedString } from "@orvanta/shared/json";
import { toWorkflowError } from "../../base/errors/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import { readCallPlace } from "./call-place.ts";
import { finishNodeExecution, startNodeExecution, throwIfContextAborted } from "./execution.ts";
import { giveTurn, isTurnDue } from "./turns.ts";

export interface ControlFlowOptions {
  /** What messages and the run's view call it. */
  name?: string;
  metadata?: Record<string, unknown>;
}

/** The calls of control flow, with the names they have unless the author gives one. */
const CALLS = {
  "run-if": { title: "Run if", subject: "Run-if node" },
  "run-for": { title: "Run for", subject: "Run-for node" },
  "run-while": { title: "Run while", subject: "Run-while node" },
};

interface ControlFlowWork<Result> {
  /** `subject` names the call in messages, `name` is its display name. */
  run(call: { subject: string; name: string }): Promise<Result>;
  /** What the finish event tells beside the input. */
  report(isCompleted: boolean): { output?: unknown; executionInfo: unknown };
}

/**
 * Runs one call of control flow as a reported execution around the nodes that run inside it. Every
 * failure finishes it as failed, also a question or an abort, which leave the node itself running.
 */
export async function runControlFlow<Result>(
  nodeName: keyof typeof CALLS,
  input: unknown,
  context: WorkflowContext,
  options: ControlFlowOptions,
  work: ControlFlowWork<Result>,
): Promise<Result> {
  const callPlace = readCallPlace();
  const call = CALLS[nodeName];
  const name = readTrimmedString(options.name) ?? call.title;
  const subject = `${call.subject} "${name}"`;
  const { type = nodeName, title = name, version = "1.0.0" } = options.metadata ?? {};
  if (isTurnDue()) await giveTurn();
  throwIfContextAborted(context, name);
  const execution = await startNodeExecution(
    context,
    nodeName,
    "branch-node",
    { type, title, version },
    callPlace,
  );
  try {
    const result = await work.run({ subject, name });
    await finishNodeExecution(context, execution, {
      status: "success",
      input,
      ...work.report(true),
    });
    return result;
  } catch (failure) {
    const error = toWorkflowError(failure, {
      type: "node_execution",
      message: `${subject} failed.`,
      nodeName: name,
    });
    await finishNodeExecution(context, execution, {
      status: "failed",
      input,
      error,
      ...work.report(false),
    });
    throw error;
  }
}
