/**
 * The question whether a tool may be called. The runtime asks it in Chinese, whatever the user's
 * language is, so the page takes from it what the author wrote and says the rest itself.
 */
import { readTrimmedString } from "@orvanta/shared/json";
import type { UserInputRequest } from "../../../model/runs/index.ts";

export interface ToolApproval {
  toolName: string;
  toolArguments: unknown;
}

/** Nothing for an ordinary question. */
export function readToolApprovalDetails(request: UserInputRequest): ToolApproval | undefined {
  const { metadata, nodeName } = request;
  if (metadata?.type !== "tool-approval") return undefined;
  return {
    toolName: readTrimmedString(metadata.toolName) ?? (readQuestionTitle(request) || nodeName),
    toolArguments: metadata.toolArguments,
  };
}

export function readQuestionTitle({ title }: UserInputRequest): string {
  return title.replace(/^批准工具[:：]\s*/, "");
}

/** Nothing where the runtime says only that a tool wants to be called. */
export function readQuestionDescription({ description }: UserInputRequest): string | undefined {
  return /^工具 .* 请求执行。$/s.test(description ?? "") ? undefined : description;
}
