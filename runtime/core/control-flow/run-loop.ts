/*
 * Runs a body round after round, carrying one value from each round to the next. `runFor` and
 * `runWhile` differ only in what makes a round due, an item or a true condition. Both hand
 * `runLoop` a source of rounds, and it applies the limit and the abort check and reports the loop
 * as one execution.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowContext } from "../run/context.ts";
import { runControlFlow, type ControlFlowOptions } from "./control-flow-call.ts";
import { resolveLimit, throwIfContextAborted } from "./execution.ts";
import { giveTurn, isTurnDue } from "./turns.ts";

type MaybePromise<T> = T | Promise<T>;
type AnyIterable<T> = Iterable<T> | AsyncIterable<T>;

export const DEFAULT_RUN_FOR_MAX_ITERATIONS = 1000;
export const DEFAULT_RUN_WHILE_MAX_ITERATIONS = 100;

interface LoopOptions extends ControlFlowOptions {
  /** A loop that goes on beyond this many rounds fails. */
  maxIterations?: number;
}

export interface RunForOptions<Value = unknown, Item = unknown> extends LoopOptions {
  items(input: Value, context: WorkflowContext): MaybePromise<AnyIterable<Item>>;
  run(current: Value, item: Item, iteration: number, context: WorkflowContext): MaybePromise<Value>;
}

/** Unlike in `runFor`, the context comes before the number of the round. */
export interface RunWhileOptions<Value = unknown> extends LoopOptions {
  condition(current: Value, context: WorkflowContext, iteration: number): MaybePromise<unknown>;
  run(current: Value, context: WorkflowContext, iteration: number): MaybePromise<Value>;
}

export interface LoopExecutionInfo {
  loopType: "for" | "while";
  /** How many rounds were completed. */
  iterations: number;
  iterationCount: number;
  maxIterations: number;
  completed: boolean;
}

/** Runs the body once for each item; each round starts from the value that the last one gave. */
export function runFor<Value, Item>(
  input: Value,
  context: WorkflowContext,
  options: RunForOptions<Value, Item>,
): Promise<Value> {
  return runLoop("for", input, context, options, {
    maxIterations: resolveLimit(options.maxIterations, DEFAULT_RUN_FOR_MAX_ITERATIONS),
    // Called once, with the loop's input and not the current value. It runs inside the execution,
    // so an error thrown here fails the loop's own report.
    rounds: () => options.items(input, context),
    run: (current, item, iteration) => options.run(current, item, iteration, context),
  });
}

/** Runs the body as long as the condition is true for the value that the last round gave. */
export function runWhile<Value>(
  input: Value,
  context: WorkflowContext,
  options: RunWhileOptions<Value>,
): Promise<Value> {
  return runLoop("while", input, context, options, {
    maxIterations: resolveLimit(options.maxIterations, DEFAULT_RUN_WHILE_MAX_ITERATIONS),
    async *rounds(state) {
      // The generator resumes only after the body has updated `state`, so the condition sees the
      // latest value. It is asked before the limit is checked: with a limit of 2 and a condition
      // that stays true, it runs three times and the body twice.
      while (await options.condition(state.current, context, state.iteration)) yield;
    },
    run: (current, _round, iteration) => options.run(current, context, iteration),
  });
}

/**
 * Shared by the loop, its source of rounds and the final report, so it is changed in place and
 * never replaced.
 */
interface LoopState<Value> {
  current: Value;
  iteration: number;
}

function runLoop<Value, Round>(
  loopType: "for" | "while",
  input: Value,
  context: WorkflowContext,
  options: ControlFlowOptions,
  loop: {
    maxIterations: number;
    /** Yields once for each round that is due. */
    rounds(state: LoopState<Value>): MaybePromise<AnyIterable<Round>>;
    run(current: Value, round: Round, iteration: number): MaybePromise<Value>;
  },
): Promise<Value> {
  const { maxIterations } = loop;
  const state: LoopState<Value> = { current: input, iteration: 0 };

  return runControlFlow(`run-${loopType}`, input, context, options, {
    async run({ subject, name }) {
      // Leaving by an error makes `for await` close the source, so the `finally` block of a
      // generator in `items` still runs.
      for await (const round of await loop.rounds(state)) {
        if (isTurnDue()) await giveTurn();
        // Comes after the possible wait above, so that an abort arriving during it stops this
        // round.
        throwIfContextAborted(context, name);
        if (state.iteration >= maxIterations) {
          throw new WorkflowError({
            type: "node_execution",
            message: `${subject} exceeded maxIterations (${maxIterations}). Set maxIterations where a loop needs more rounds.`,
            nodeName: name,
          });
        }
        // Both fields change only once the body has succeeded. If it fails in the third round, the
        // report tells of 2 iterations and the value that the second one gave.
        state.current = await loop.run(state.current, round, state.iteration);
        state.iteration += 1;
      }
      return state.current;
    },
    report: (completed) => ({
      output: state.current,
      executionInfo: {
        loopType,
        iterations: state.iteration,
        iterationCount: state.iteration,
        maxIterations,
        completed,
      } satisfies LoopExecutionInfo,
    }),
  });
}
