import { isRecord } from "@orvanta/shared/json";
import type { RunNodeReport, RunTimer, UserInputRequest } from "../../../model/runs/index.ts";

/** Where in the order of the nodes the rest of a run stands. What nobody can place comes last. */
export class NodePlaces {
  readonly #nodes: RunNodeReport[];
  /** By the ids of the timers and questions that they began. */
  readonly #orders = new Map<unknown, number>();
  /** Nodes that have asked, but give no id. */
  readonly #asking: RunNodeReport[] = [];

  constructor(nodes: RunNodeReport[]) {
    this.#nodes = nodes;
    for (const node of nodes) {
      const { output } = node;
      const id = isRecord(output) && (output.requestId ?? output.timerId);
      if (id) this.#orders.set(id, node.order);
      else if (node.metadata?.type === "user-input") this.#asking.push(node);
    }
  }

  placeTimer({ timerId, startedAt }: RunTimer): number {
    return this.#orders.get(timerId) ?? this.#findInTime(startedAt);
  }

  /**
   * A node that gives back an answer in a form of its own has no id of its question: the questions of one title
   * stand one after the other, as they are asked for here. An approval has no node, only its time.
   */
  placeQuestion(requestId: string, request?: UserInputRequest): number {
    const order = this.#orders.get(requestId);
    if (order !== undefined || !request) return order ?? Number.MAX_SAFE_INTEGER;
    const place = this.#asking.findIndex(
      ({ metadata }) => metadata?.title === request.metadata?.title,
    );
    if (place >= 0) return this.#asking.splice(place, 1)[0]!.order;
    return this.#findInTime(request.createdAt);
  }

  /** The last node that had begun by then. */
  #findInTime(time: string): number {
    return this.#nodes.findLast(({ startedAt }) => startedAt <= time)?.order ?? 0;
  }
}
