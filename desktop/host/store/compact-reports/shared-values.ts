/** Keeps a structured value that stands in several payloads once. */
import type { JsonValue } from "@orvanta/shared/json";
import type { CompactPayloadValueReference } from "./envelope.ts";
import { listJsonNodes, pathOf, type JsonNode } from "./json-nodes.ts";
import { JsonPlaces, type JsonPath } from "./json-paths.ts";

const MAX_NODES = 20_000;

interface SharedValues {
  /** The payloads with null in the places of shared values. */
  payloads: JsonValue[];
  values: JsonValue[];
  payloadReferences: CompactPayloadValueReference[];
}

/** What a value is equal to: the `json` of a payload, or the `result` inside one. */
interface Source {
  json: JsonNode;
  path: JsonPath;
  /** Of the JSON text: the longest values are shared first. */
  length: number;
}

/** Undefined when there is nothing to share, or too much to look at. */
export function shareRepeatedValues(payloads: JsonValue[]): SharedValues | undefined {
  const nodes = listJsonNodes(payloads, MAX_NODES);
  if (!nodes) return undefined;
  const sources = indexSources(nodes);

  const places = payloads.map(() => new JsonPlaces());
  const values: JsonValue[] = [];
  const valueIndexes = new Map<JsonNode, number>();
  const payloadReferences: CompactPayloadValueReference[] = [];
  for (const { node, path, source } of listCandidates(nodes, sources)) {
    if (!places[node.rootIndex]!.take(path, null)) continue;
    if (!valueIndexes.has(source.json)) {
      valueIndexes.set(source.json, values.push(source.json.value) - 1);
    }
    payloadReferences.push({
      payloadIndex: node.rootIndex,
      targetPath: path,
      valueIndex: valueIndexes.get(source.json)!,
      valuePath: source.path,
    });
  }
  if (values.length === 0) return undefined;
  return {
    payloads: payloads.map((payload, index) => places[index]!.replaceIn(payload)),
    values,
    payloadReferences,
  };
}

/** By identity; the `json` of a payload goes before a `result`, and the first of several counts. */
function indexSources(nodes: JsonNode[]): Map<number, Source> {
  const sources = new Map<number, Source>();
  const add = (node: JsonNode, json: JsonNode, path: JsonPath) => {
    if (node.value === null || sources.has(node.identity)) return;
    sources.set(node.identity, { json, path, length: JSON.stringify(node.value).length });
  };
  for (const node of nodes) if (isPayloadJson(node)) add(node, node, []);
  // Only of a `json` that is a source itself.
  for (const node of nodes) {
    const json = node.parent;
    if (node.segment === "result" && json && sources.get(json.identity)?.json === json) {
      add(node, json, ["result"]);
    }
  }
  return sources;
}

/** The values that could be shared, in the order in which they are taken. */
function listCandidates(nodes: JsonNode[], sources: Map<number, Source>) {
  const candidates = nodes.flatMap((node) => {
    const source = sources.get(node.identity);
    if (!source || !node.parent || isInsidePayloadJson(node)) return [];
    return [{ node, path: pathOf(node), source }];
  });
  const uses = Map.groupBy(candidates, ({ source }) => source.json);
  return candidates
    .filter(({ source }) => uses.get(source.json)!.length > 1)
    .sort(
      (a, b) =>
        b.source.length - a.source.length ||
        a.node.rootIndex - b.node.rootIndex ||
        a.path.length - b.path.length,
    );
}

function isPayloadJson(node: JsonNode): boolean {
  return node.segment === "json" && node.parent !== undefined && !node.parent.parent;
}

function isInsidePayloadJson(node: JsonNode): boolean {
  for (let place = node.parent; place; place = place.parent) if (isPayloadJson(place)) return true;
  return false;
}
