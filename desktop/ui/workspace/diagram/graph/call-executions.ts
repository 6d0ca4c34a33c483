/** Finds out which executions of a run belong to which call of its workflow's source. */
import { isRecord } from "@orvanta/shared/json";
import type { RunNodeReport, RunReport } from "../../../model/runs/index.ts";
import type { DiagramDefinitions } from "../details/index.ts";
import { formatStructureLocation, readStructureCallKey } from "../texts/index.ts";
import { pairInOrder } from "./pair-in-order.ts";
import { mayBeOf, readSourceCalls, type SourceCall } from "./source-calls.ts";

/** The executions of each call, in the order in which they started, by the call's place. */
export type CallExecutions = Map<string, RunNodeReport[]>;

type ExecutedCalls = Pick<RunReport, "nodes"> & Partial<Pick<RunReport, "definedNodes">>;

/**
 * Each execution notes which call it is of, which leaves no doubt after an edit, either. Older ones only note where
 * that stands: once the source isn't the one that ran, names tell whose they may be. In doubt, an execution belongs
 * to no call.
 */
export class CallExecutionFinder {
  readonly #calls: SourceCall[];
  readonly #callsByPlace: Map<string, SourceCall>;
  /** The places of the calls, by what tells them after an edit. */
  readonly #placesByKey: Map<string | undefined, string>;
  /** Where the runtime is called for anything. */
  readonly #places: Set<string>;
  readonly #files: Set<string>;

  constructor(definitions: DiagramDefinitions) {
    const locations = definitions.apiCalls.map(({ location }) => location);
    this.#calls = readSourceCalls(definitions);
    this.#callsByPlace = new Map(this.#calls.map((call) => [call.place, call]));
    this.#placesByKey = new Map(
      locations.map((location) => [
        readStructureCallKey(location),
        formatStructureLocation(location),
      ]),
    );
    this.#placesByKey.delete(undefined);
    this.#places = new Set(locations.map(formatStructureLocation));
    this.#files = new Set(locations.map(({ file }) => file));
  }

  /** `workflowName` is that of the workflow whose steps are drawn. */
  find({ nodes, definedNodes = [] }: ExecutedCalls, workflowName?: string): CallExecutions {
    const noted = groupByPlace(nodes);
    if (noted.size === 0) return this.#findByNames(nodes, workflowName);
    const groups = [...noted.values()];
    const hasKeys = groups.some(([first]) => first!.location!.call);
    if (hasKeys && this.#placesByKey.size > 0) return this.#findByKeys(groups);
    const isSameSource =
      definedNodes.every(({ location }) => this.#places.has(formatStructureLocation(location))) &&
      groups.every(([first]) => this.#isAtItsPlace(first!));
    return isSameSource ? noted : this.#findMovedCalls(groups);
  }

  #findByKeys(groups: RunNodeReport[][]): CallExecutions {
    const found: CallExecutions = new Map();
    for (const group of groups) {
      const place = this.#placesByKey.get(readStructureCallKey(group[0]!.location!));
      // A run that went on after an answer may have gone on in an edited source.
      if (place !== undefined) found.set(place, [...(found.get(place) ?? []), ...group]);
    }
    return found;
  }

  /** What ran in a file that the source doesn't tell of is in no diagram. */
  #isAtItsPlace(execution: RunNodeReport): boolean {
    const location = execution.location!;
    const call = this.#callsByPlace.get(formatStructureLocation(location));
    return call ? mayBeOf(call, execution) : !this.#files.has(location.file);
  }

  /** Those that look alike belong to the only call that they may be of. */
  #findByNames(nodes: RunNodeReport[], workflowName?: string): CallExecutions {
    const found: CallExecutions = new Map();
    const places = new Map<string, string | undefined>();
    const doubtful = new Set<string>();
    let lastRepeated = 0;
    for (const node of nodes) {
      const look = `${node.kind}\0${node.name}\0${String(node.metadata?.title)}`;
      if (!places.has(look)) {
        const [call, other] = this.#calls.filter((candidate) => mayBeOf(candidate, node));
        places.set(look, other ? undefined : call?.place);
      }
      const place = places.get(look);
      if (place !== undefined) addTo(found, place, node);
      // Where a workflow calls itself, its calls may have run inside of that.
      if (place !== undefined && node.order <= lastRepeated) doubtful.add(place);
      if (node.name === "run-workflow" && this.#mayCall(node, workflowName)) {
        lastRepeated = Math.max(lastRepeated, node.startedByEnd ?? Infinity);
      }
    }
    for (const place of doubtful) found.delete(place);
    return found;
  }

  /** What a call runs is only told at its end. Until then, its source may tell it. */
  #mayCall(execution: RunNodeReport, workflowName: string | undefined): boolean {
    const { executionInfo } = execution;
    if (isRecord(executionInfo)) return executionInfo.workflowName === workflowName;
    return this.#calls.some(
      (call) =>
        mayBeOf(call, execution) &&
        (!call.workflowNames || call.workflowNames.some((name) => name === workflowName)),
    );
  }

  /** An edit moves calls and leaves most of them in their order. */
  #findMovedCalls(noted: RunNodeReport[][]): CallExecutions {
    const found: CallExecutions = new Map();
    for (const [file, groups] of Map.groupBy(noted, ([first]) => first!.location!.file)) {
      const calls = this.#calls.filter((call) => call.file === file);
      const pairs = pairInOrder(groups.toSorted(comparePlaces), calls, ([first], call) =>
        mayBeOf(call, first!),
      );
      for (const [group, { place }] of pairs) found.set(place, group);
    }
    return found;
  }
}

/** A long run is grouped for each of its updates: texts are only made for places, not for executions. */
function groupByPlace(nodes: RunNodeReport[]): CallExecutions {
  const files = new Map<string, Map<number, RunNodeReport[]>>();
  for (const node of nodes) {
    if (!node.location) continue;
    const { file, line, column } = node.location;
    let groups = files.get(file);
    if (!groups) files.set(file, (groups = new Map()));
    addTo(groups, line * MOST_COLUMNS + column, node);
  }
  const groups = [...files.values()].flatMap((group) => [...group.values()]);
  return new Map(groups.map((group) => [formatStructureLocation(group[0]!.location!), group]));
}

const MOST_COLUMNS = 2 ** 20;

function addTo<Key>(executions: Map<Key, RunNodeReport[]>, place: Key, node: RunNodeReport): void {
  const others = executions.get(place);
  if (others) others.push(node);
  else executions.set(place, [node]);
}

function comparePlaces([first]: RunNodeReport[], [second]: RunNodeReport[]): number {
  const [a, b] = [first!.location!, second!.location!];
  return a.line - b.line || a.column - b.column;
}
