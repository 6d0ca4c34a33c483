import type { WorkflowStructureNodeItem } from "orvanta";
import type { RunNodeReport } from "../../../model/runs/index.ts";

/** Enough to tell two paths apart, and soon done. */
const LOOK_AHEAD = 50;

/** Tells whether an execution ran inside another one. */
export type DiagramRuntimeWindow = (node: RunNodeReport) => boolean;

/**
 * Finds the executions of a run that belong to the calls of its workflow. A report lists them in the order
 * in which they started, and the calls are asked for in the order in which they are written, so it only
 * ever goes forward.
 */
export class DiagramRuntimeCursor {
  readonly #nodes: RunNodeReport[];
  /** Where the executions of each name stand that are still to come, the next one last. */
  readonly #places = new Map<string, number[]>();
  #cursor = 0;
  /**
   * Whether each end tells what ran inside. Such a report lists every loop and decision, so one that it
   * doesn't list has not run.
   */
  readonly isExact: boolean;

  constructor(nodes: RunNodeReport[]) {
    this.#nodes = nodes;
    let isExact = true;
    for (let place = nodes.length - 1; place >= 0; place -= 1) {
      const { name, endedAt, startedByEnd } = nodes[place]!;
      const places = this.#places.get(name);
      if (places) places.push(place);
      else this.#places.set(name, [place]);
      if (endedAt && startedByEnd === undefined) isExact = false;
    }
    this.isExact = isExact;
  }

  /** The next execution of the call inside the window. Those before it are passed over for good. */
  consume(
    { standardName }: Pick<WorkflowStructureNodeItem, "standardName">,
    window: DiagramRuntimeWindow | undefined,
    isWanted = (_node: RunNodeReport) => true,
  ): RunNodeReport | undefined {
    const places = (standardName && this.#places.get(standardName)) || [];
    while (places.length > 0 && places.at(-1)! < this.#cursor) places.pop();
    for (let index = places.length - 1; index >= 0; index -= 1) {
      const place = places[index]!;
      const node = this.#nodes[place]!;
      const isInside = !window || window(node);
      // The order of the others only grows, so none of them is inside.
      if (!isInside && this.isExact) break;
      if (isInside && isWanted(node)) {
        this.#cursor = place + 1;
        return node;
      }
    }
    return undefined;
  }

  /** What has run next, whatever it belongs to. */
  lookAhead(window: DiagramRuntimeWindow | undefined): RunNodeReport[] {
    const nodes = this.#nodes.slice(this.#cursor, this.#cursor + LOOK_AHEAD);
    const end = window ? nodes.findIndex((node) => !window(node)) : -1;
    return end < 0 ? nodes : nodes.slice(0, end);
  }

  /** Passes over what is left in the window, such as the later rounds of a loop. */
  discardBoundaryRemainder(window: DiagramRuntimeWindow): void {
    while (this.#cursor < this.#nodes.length && window(this.#nodes[this.#cursor]!)) {
      this.#cursor += 1;
    }
  }
}

/**
 * What ran inside the execution. Older reports don't tell it; their times do as well as they can: what
 * starts or ends in the same millisecond counts as inside.
 */
export function createDiagramRuntimeWindow(execution: RunNodeReport): DiagramRuntimeWindow {
  const { startedAt, endedAt } = execution;
  // While it still runs, whatever has started since counts.
  const startedByEnd = endedAt ? execution.startedByEnd : Infinity;
  if (startedByEnd !== undefined) return ({ order }) => order <= startedByEnd;
  const afterStartedAt = readRuntimeTimestamp(startedAt);
  const beforeEndedAt = readRuntimeTimestamp(endedAt);
  return (node) => {
    const start = readRuntimeTimestamp(node.startedAt);
    const end = readRuntimeTimestamp(node.endedAt) ?? start;
    const isBefore = afterStartedAt !== undefined && start !== undefined && start < afterStartedAt;
    const isBehind = beforeEndedAt !== undefined && end !== undefined && end > beforeEndedAt;
    return !isBefore && !isBehind;
  };
}

function readRuntimeTimestamp(time?: string): number | undefined {
  const timestamp = time ? Date.parse(time) : NaN;
  return Number.isNaN(timestamp) ? undefined : timestamp;
}
