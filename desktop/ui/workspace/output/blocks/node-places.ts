import { isRecord } from "@orvanta/shared/json";
import type { RunNodeReport, RunTimer, UserInputRequest } from "../../../model/runs/index.ts";

interface AskedQuestion {
  requestId: string;
  request?: UserInputRequest;
  /** Older runs and open questions don't tell it. */
  startedBefore?: number;
}

/** Where in the order of the nodes the rest of a run stands. What nobody can place comes last. */
export class NodePlaces {
  readonly #nodes: RunNodeReport[];
  /** By the ids of the timers and questions that they began. */
  readonly #orders = new Map<unknown, number>();

  /** The questions in the order in which they were asked. */
  constructor(nodes: RunNodeReport[], questions: AskedQuestion[]) {
    this.#nodes = nodes;
    /** Nodes that have asked, but give no id. */
    const asking: RunNodeReport[] = [];
    for (const node of nodes) {
      const id = readBegunId(node);
      if (id && !this.#orders.has(id)) this.#orders.set(id, node.order);
      if (!id && node.metadata?.type === "user-input") asking.push(node);
    }
    for (const { requestId, request, startedBefore } of questions) {
      if (!request || this.#orders.has(requestId)) continue;
      this.#orders.set(requestId, this.#takePlace(request, asking, startedBefore));
    }
  }

  placeTimer({ timerId, startedAt }: RunTimer): number {
    return this.#orders.get(timerId) ?? this.#findInTime(startedAt);
  }

  placeQuestion({ requestId }: AskedQuestion): number {
    return this.#orders.get(requestId) ?? Number.MAX_SAFE_INTEGER;
  }

  /**
   * A node that gives back an answer in a form of its own has no id of its question: the questions of one title
   * take the nodes of that title one after the other. An approval has no node.
   */
  #takePlace(
    { metadata, createdAt }: UserInputRequest,
    asking: RunNodeReport[],
    startedBefore = this.#findInTime(createdAt),
  ): number {
    const place = asking.findIndex((node) => node.metadata?.title === metadata?.title);
    return place >= 0 ? asking.splice(place, 1)[0]!.order : startedBefore;
  }

  /** The last node that had begun by then. */
  #findInTime(time: string): number {
    return this.#nodes.findLast(({ startedAt }) => startedAt <= time)?.order ?? 0;
  }
}

/**
 * The question or timer of a node that begins one. Others only pass it on, as the workflow around it does, and a
 * question that is asked again keeps its first place.
 */
function readBegunId({ name, metadata, output }: RunNodeReport): unknown {
  const isBeginning = [name, metadata?.type].some(
    (kind) => kind === "user-input" || kind === "timer",
  );
  return isBeginning && isRecord(output) && (output.requestId ?? output.timerId);
}
