/**
 * The question whether a tool may be called. The runtime asks it in Chinese, whatever the user's
 * language is, so the page takes from it what the author wrote and says the rest itself.
 */
import type { LocalRunRecord } from "../../model/runs/index.ts";

export type UserInputRequest = NonNullable<LocalRunRecord["pendingUserInput"]>;

export function isToolApproval(request: UserInputRequest | undefined): boolean {
  return request?.metadata?.type === "tool-approval";
}

export function readToolLabel({ title }: UserInputRequest): string {
  return title.replace(/^批准工具[:：]\s*/, "");
}

/** What the call is for, where the author has told it. */
export function readCallReason({ description }: UserInputRequest): string | undefined {
  const isGiven = description && !/^工具 .* 请求执行。$/s.test(description);
  return isGiven ? description : undefined;
}
