import { WorkflowError } from "../base/errors/index.ts";
import type { WorkflowRuntime } from "../core/run/index.ts";
import type {
  WorkflowUserInputContext,
  WorkflowUserInputRequest,
} from "../core/user-input/types.ts";
import { readResumeRequestId, RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID } from "./resume-filter.ts";

/** Reports the questions and answers that pass between a workflow and the caller's answers. */
export function createExecutorUserInputContext(
  userInput: WorkflowUserInputContext,
  runtime: WorkflowRuntime,
): WorkflowUserInputContext {
  /** What has found its answer since the program began, by id: the first question, which the user has seen. */
  const answered = new Map<string, WorkflowUserInputRequest>();
  return {
    [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: readResumeRequestId(userInput),
    async getResolvedInput(requestId, request) {
      const answer = await userInput.getResolvedInput(requestId, request);
      if (!answer) return undefined;
      const first = answered.get(requestId) ?? request;
      assertSameQuestion(first, request);
      answered.set(requestId, first);
      await runtime.emitUserInputResolved({ ...answer, request: answer.request ?? first });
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

/**
 * Whoever agrees to one question has not agreed to another that happens to have its id. Only what one start of the
 * program asks is compared: the title of a question may hold the time.
 */
function assertSameQuestion(former: WorkflowUserInputRequest, request: WorkflowUserInputRequest) {
  const fields = ["title", "description", "nodeName"] as const;
  const field = fields.find((name) => request[name] !== former[name]);
  const isApproval = request.metadata?.["type"] === "tool-approval";
  if (isApproval || !field) return;
  const [asked, answered] = [request, former].map((question) => question[field] ?? question.title);
  throw new WorkflowError({
    type: "input_validation",
    message: `"${asked}" can't be asked: "${answered}" has the same id. Give each question an id of its own, by its name or createRequestId.`,
    nodeName: request.nodeName,
    metadata: { request },
  });
}
