/** For tests: runs a small program as the runner does and keeps what its observers saw. */
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowRuntimeEvent } from "../events/index.ts";
import { createWorkflowRuntime, type WorkflowContext, type WorkflowRuntime } from "../run/index.ts";
import { createWorkflowToolPermissionContext } from "../tool-permissions/index.ts";
import type { WorkflowToolPermissionContextOptions } from "../tool-permissions/index.ts";
import type { WorkflowUserInputContext, WorkflowUserInputResolved } from "../user-input/types.ts";
import { safeRunWorkflow } from "./index.ts";

interface TestRunOptions extends Pick<
  WorkflowToolPermissionContextOptions,
  "definitions" | "policies"
> {
  /** Further members of the context. */
  context?: Partial<WorkflowContext>;
  /** What the user has answered in earlier attempts of the run. */
  answers?: WorkflowUserInputResolved[];
}

/**
 * Builds a runtime and a context that reports to it, runs the program as a workflow and closes the
 * runtime with the result. A program that throws does not reject here: safeRunWorkflow turns the
 * failure into a result that tests can inspect.
 */
export async function runProgram(
  program: (context: WorkflowContext, runtime: WorkflowRuntime) => unknown,
  options: TestRunOptions = {},
) {
  const events: WorkflowRuntimeEvent[] = [];
  const identity = { workflowName: "demo", runId: "run-1" };
  // Must exist before the context, which takes its signal, hooks and timers from it.
  const runtime = createWorkflowRuntime({
    ...identity,
    onRuntimeEvent: (event) => events.push(event),
  });
  // Shared by the context and its tool permissions, so questions from either are answered from the
  // same list.
  const userInput = createAnswers(runtime, options.answers ?? []);
  const context: WorkflowContext = {
    abortSignal: runtime.abortSignal,
    nodeHooks: runtime.runtimeNodeHooks,
    timers: runtime.timers,
    userInput,
    toolPermissions: createWorkflowToolPermissionContext({ ...identity, ...options, userInput }),
    metadata: { workflow: identity.workflowName, runId: identity.runId },
    ...options.context,
  };
  const workflow = { name: "demo", run: () => program(context, runtime) };
  const result = await safeRunWorkflow(workflow, undefined, context);
  const report = await runtime.finish({ result });
  // The steps are described only after finish, so that a closing event such as
  // "workflow_succeeded" is among them.
  return { events, steps: events.map(describeEvent), result, report };
}

function createAnswers(
  runtime: WorkflowRuntime,
  answers: WorkflowUserInputResolved[],
): WorkflowUserInputContext {
  return {
    async getResolvedInput(requestId, request) {
      const answer = answers.find((candidate) => candidate.requestId === requestId);
      // An answer is reported as resolved before the node gets it; without a match the caller
      // receives undefined and nothing is reported.
      if (answer) await runtime.emitUserInputResolved({ ...answer, request });
      return answer;
    },
    async requestInput(request) {
      // The question has to be reported before the throw, which ends the attempt; this method
      // never returns an answer.
      await runtime.emitUserInputRequested(request);
      const message = `Waiting for "${request.requestId}".`;
      throw new WorkflowError({ type: "user_input_required", message });
    },
  };
}

/** One event in a few words, such as "finish output success". */
function describeEvent(event: WorkflowRuntimeEvent): string {
  switch (event.type) {
    case "node_started":
      return `start ${event.nodeName}`;
    case "node_chunk":
      // Stringified, so a text chunk appears in quotes: chunk letters "w".
      return `chunk ${event.nodeName} ${JSON.stringify(event.chunk)}`;
    case "node_finished":
      return `finish ${event.nodeName} ${event.status}`;
    default:
      // Other events are told by their type alone, such as "user_input_requested".
      return event.type;
  }
}
