import { readTrimmedString } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import { createQuestionId } from "../user-input/index.ts";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "../user-input/types.ts";
import type {
  WorkflowResolvedTool,
  WorkflowToolApprovalInput,
  WorkflowToolApprovalResult,
} from "./types.ts";

const APPROVAL_NODE_NAME = "tool-approval";

/** What a decision needs of a workflow's context. */
export type ToolApprovalContext = Pick<
  WorkflowContext,
  "toolPermissions" | "userInput" | "metadata"
>;

/**
 * Resolves when the tool may act, and fails otherwise.
 *
 * A tool that needs the user's word pauses the run, like any question. The answer holds for every
 * later approval of that tool in the same run.
 */
export async function requireWorkflowToolApproval(
  context: ToolApprovalContext,
  input: WorkflowToolApprovalInput,
): Promise<WorkflowToolApprovalResult> {
  const tool = findTool(context, input);
  if (!tool.enabled) {
    throw new WorkflowError({
      type: "tool_permission_denied",
      message: `Tool "${tool.name}" is disabled by the current tool permission policy.`,
      metadata: { toolName: tool.name, policy: tool },
    });
  }
  if (tool.autoApprove) return { approved: true };

  const request = createToolApprovalRequest({ tool, input, metadata: context.metadata });
  const answer = await context.userInput?.getResolvedInput(request.requestId, request);
  if (answer) return readApprovalDecision(answer, tool.name);
  if (!context.userInput) {
    throw new WorkflowError({
      type: "user_input_required",
      message: `Tool "${tool.name}" requires approval but the runtime has no userInput handler.`,
      metadata: { request },
    });
  }
  await context.userInput.requestInput(request);
  throw new WorkflowError({
    type: "user_input_required",
    message: `Tool "${tool.name}" is waiting for approval.`,
    nodeName: APPROVAL_NODE_NAME,
    metadata: { request },
  });
}

function findTool(
  context: ToolApprovalContext,
  input: WorkflowToolApprovalInput,
): WorkflowResolvedTool {
  const toolName = readTrimmedString(input.name);
  if (!toolName) {
    throw new WorkflowError({
      type: "input_validation",
      message: "Tool approval requires a non-empty tool name.",
      metadata: { toolName: input.name },
    });
  }
  const tool = context.toolPermissions?.getTool(toolName);
  if (!tool) {
    throw new WorkflowError({
      type: "input_validation",
      message: `Tool "${toolName}" is not registered in executor.tools.`,
      metadata: { toolName },
    });
  }
  return tool;
}

/** The question put to the user; its texts are the same in every language. */
export function createToolApprovalRequest(options: {
  tool: WorkflowResolvedTool;
  input: WorkflowToolApprovalInput;
  metadata?: Record<string, unknown>;
}): WorkflowUserInputRequest {
  const { tool, input, metadata } = options;
  const title = `批准工具：${readTrimmedString(input.label) ?? tool.label ?? tool.name}`;
  return {
    requestId: createQuestionId(metadata, APPROVAL_NODE_NAME, toolNameToIdPart(tool.name)),
    nodeName: APPROVAL_NODE_NAME,
    title,
    description:
      readTrimmedString(input.reason) ??
      readTrimmedString(input.description) ??
      tool.description ??
      `工具 ${tool.name} 请求执行。`,
    params: [
      {
        name: "approved",
        flag: "--approved",
        type: "boolean",
        required: true,
        defaultValue: "false",
        label: "批准执行",
        description: "允许本次工具调用继续执行。",
      },
    ],
    defaultValues: { approved: false },
    metadata: {
      type: APPROVAL_NODE_NAME,
      title,
      version: "1.0.0",
      toolName: tool.name,
      toolArguments: input.arguments,
    },
    createdAt: new Date(),
  };
}

/** Spells out what an id doesn't hold: who lets "db read" act has not approved "db/read". */
function toolNameToIdPart(name: string): string {
  return encodeURIComponent(name.toWellFormed()).replaceAll("%3A", ":") || "tool";
}

/** Only the boolean true approves: a form left as it was, or a text such as "true", refuses. */
export function readApprovalDecision(
  answer: WorkflowUserInputResolved,
  toolName: string,
): WorkflowToolApprovalResult {
  const { requestId, values } = answer;
  if (values?.approved === true) return { approved: true, requestId, values };
  throw new WorkflowError({
    type: "tool_permission_denied",
    message: `Tool "${toolName}" was rejected by the approval request.`,
    metadata: { toolName, requestId, values },
  });
}
