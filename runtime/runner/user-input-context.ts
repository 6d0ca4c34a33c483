import { WorkflowError } from "../base/errors/index.ts";
import type { WorkflowRuntime } from "../core/run/index.ts";
import type { WorkflowUserInputContext } from "../core/user-input/types.ts";
import { readResumeRequestId, RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID } from "./resume-filter.ts";

/** Reports the questions and answers that pass between a workflow and the caller's answers. */
export function createExecutorUserInputContext(
  userInput: WorkflowUserInputContext,
  runtime: WorkflowRuntime,
): WorkflowUserInputContext {
  return {
    [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: readResumeRequestId(userInput),
    async getResolvedInput(requestId, request) {
      const answer = await userInput.getResolvedInput(requestId, request);
      if (!answer) return undefined;
      await runtime.emitUserInputResolved({ ...answer, request: answer.request ?? request });
      return answer;
    },
    async requestInput(request) {
      await runtime.emitUserInputRequested(request);
      try {
        await userInput.requestInput(request);
      } catch (error) {
        if (error instanceof WorkflowError && error.type === "user_input_required") throw error;
        // However the caller takes the question, the run ends here and waits for the answer.
      }
      throw new WorkflowError({
        type: "user_input_required",
        message: `Workflow "${runtime.workflowName}" is waiting for user input "${request.requestId}".`,
        nodeName: request.nodeName,
        metadata: { request },
      });
    },
  };
}
