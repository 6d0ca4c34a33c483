import { hash } from "node:crypto";
import type { JsonValue } from "@orvanta/shared/json";
import type { JsonPath } from "./json-paths.ts";

/** V8 finds a longer text in a map only by comparing it with every other one of the same length. */
const MAX_KEY_LENGTH = 16_000;

/** A value somewhere inside one of several JSON values. */
export interface JsonNode {
  value: JsonValue;
  /** The position of the outermost value. */
  rootIndex: number;
  /** Absent for the outermost value. */
  parent?: JsonNode;
  segment: string | number;
  /** The same number exactly for equal values; the order of an object's members counts. */
  identity: number;
}

/** All values inside the given ones, each before its members; undefined when there are too many. */
export function listJsonNodes(roots: JsonValue[], maxNodes: number): JsonNode[] | undefined {
  const nodes: JsonNode[] = [];
  const scalars = new Map<JsonValue, number>();
  const structures = new Map<string, number>();
  let identities = 0;

  const identify = <Key>(known: Map<Key, number>, key: Key): number => {
    const identity = known.get(key) ?? identities++;
    known.set(key, identity);
    return identity;
  };

  const visit = (node: JsonNode): number => {
    const { value } = node;
    nodes.push(node);
    if (typeof value !== "object" || value === null) {
      node.identity = identify(scalars, typeof value === "string" ? textKey(value) : value);
      return node.identity;
    }
    const isList = Array.isArray(value);
    let structure = isList ? "list" : "object";
    for (const [segment, member] of isList ? value.entries() : Object.entries(value)) {
      if (nodes.length > maxNodes) break;
      const identity = visit({ ...node, value: member, parent: node, segment });
      structure += isList ? ` ${identity}` : ` ${JSON.stringify(segment)} ${identity}`;
    }
    node.identity = identify(structures, textKey(structure));
    return node.identity;
  };

  roots.forEach((value, rootIndex) => visit({ value, rootIndex, segment: rootIndex, identity: 0 }));
  return nodes.length > maxNodes ? undefined : nodes;
}

/** The way from the outermost value to the node. */
export function pathOf(node: JsonNode): JsonPath {
  const path: JsonPath = [];
  for (let place = node; place.parent; place = place.parent) path.unshift(place.segment);
  return path;
}

/** A key for maps, equal exactly for equal texts. */
function textKey(text: string): string {
  return text.length > MAX_KEY_LENGTH ? `sha256:${hash("sha256", text)}` : text;
}
