/*
 * Runs the first branch whose condition holds, or the else branch, and gives back its result.
 * `runControlFlow` wraps the call in a reported execution: it awaits `run`, which searches and
 * notes the choice in `info`, and only then asks `report` for what the finish event tells.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import { runControlFlow, type ControlFlowOptions } from "./control-flow-call.ts";
import { throwIfContextAborted } from "./execution.ts";

type MaybePromise<T> = T | Promise<T>;

export interface RunIfElseBranch<Input, Result> {
  label?: string;
  description?: string;
  run(input: Input, context: WorkflowContext): MaybePromise<Result>;
}

export interface RunIfBranch<Input, Result> extends RunIfElseBranch<Input, Result> {
  condition(input: Input, context: WorkflowContext): MaybePromise<unknown>;
}

export interface RunIfOptions<Input = unknown, Result = unknown> extends ControlFlowOptions {
  /** Tried in order; the first whose condition is true runs. */
  branches: RunIfBranch<Input, Result>[];
  else?: RunIfElseBranch<Input, Result>;
}

/** Which branch ran. The else branch has the index -1. */
export interface RunIfBranchInfo {
  branch: string;
  branchIndex: number;
  selectedBranch: string;
  selectedBranchIndex: number;
  description?: string;
}

export function runIf<Input, Result>(
  input: Input,
  context: WorkflowContext,
  options: RunIfOptions<Input, Result>,
): Promise<Result> {
  let info: RunIfBranchInfo | undefined;

  async function findBranch(name: string): Promise<number> {
    for (const [index, branch] of options.branches.entries()) {
      // Checked before each condition, so an abort during a slow one keeps the next from being
      // asked.
      throwIfContextAborted(context, name);
      if (await branch.condition(input, context)) return index;
    }
    return -1;
  }

  return runControlFlow("run-if", input, context, options, {
    async run({ subject, name }) {
      const index = await findBranch(name);
      // For -1 the lookup gives undefined, which leads to the else branch if there is one.
      const selected = options.branches[index] ?? options.else;
      if (!selected) {
        throw new WorkflowError({
          type: "node_execution",
          message: `${subject} did not match any branch.`,
          nodeName: name,
        });
      }
      info = describeBranch(selected, index);
      return selected.run(input, context);
    },
    // A call that fails inside its chosen branch reports no branch either, even though `info` is
    // set by then.
    report: (isCompleted) =>
      isCompleted ? { output: info, executionInfo: info } : { executionInfo: {} },
  });
}

/**
 * A conditional branch without a label is also called "else"; only its index, 0 or higher, tells
 * it apart.
 */
function describeBranch(
  { label = "else", description }: RunIfElseBranch<never, unknown>,
  index: number,
): RunIfBranchInfo {
  return {
    branch: label,
    branchIndex: index,
    selectedBranch: label,
    selectedBranchIndex: index,
    ...(description !== undefined && { description }),
  };
}
