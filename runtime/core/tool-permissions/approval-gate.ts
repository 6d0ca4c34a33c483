import type { WorkflowContext } from "../run/context.ts";
import { requireWorkflowToolApproval } from "./approval.ts";
import type { WorkflowToolApprovalInput, WorkflowToolApprovalResult } from "./types.ts";

export interface WrappedToolOptions<Args extends unknown[]> {
  label?: string;
  description?: string;
  reason?: string;
  /** What the user is shown of the call's arguments. */
  arguments?(...args: Args): unknown;
}

/**
 * Where a workflow program asks for permission before a tool acts. The answer holds for that tool until the
 * run ends, whatever its arguments are then.
 */
export interface WorkflowToolApprovalGate {
  approve(
    input: WorkflowToolApprovalInput,
    context: WorkflowContext,
  ): Promise<WorkflowToolApprovalResult>;
  /** A function that acts only after approval; it takes the context before its own arguments. */
  wrap<Args extends unknown[], Result>(
    name: string,
    fn: (...args: Args) => Result | Promise<Result>,
    options?: WrappedToolOptions<Args>,
  ): (context: WorkflowContext, ...args: Args) => Promise<Result>;
}

export function createToolApprovalGate(): WorkflowToolApprovalGate {
  return {
    approve: (input, context) => requireWorkflowToolApproval(context, input),
    wrap(name, fn, options = {}) {
      const { label, description, reason } = options;
      return async (context, ...args) => {
        await requireWorkflowToolApproval(context, {
          name,
          label,
          description,
          reason,
          arguments: options.arguments?.(...args),
        });
        return fn(...args);
      };
    },
  };
}
