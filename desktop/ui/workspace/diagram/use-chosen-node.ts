import { useState } from "react";
import type { DiagramNode } from "./graph/index.ts";

interface DrawnNodes {
  nodes: DiagramNode[];
  /** The source that they were read from. */
  structure: unknown;
  entrypointId?: string;
}

/** The node that the user has chosen. It stays the same step when the source changes, or is let go. */
export function useChosenNode(
  drawn: DrawnNodes,
): [DiagramNode | undefined, (id: string | undefined) => void] {
  const [id, chooseNode] = useState<string>();
  const [before, setBefore] = useState(drawn);
  const isEdited = before.structure !== drawn.structure;
  if (isEdited || before.entrypointId !== drawn.entrypointId) setBefore(drawn);
  const chosen = isEdited
    ? findSameNode(before.nodes, id, drawn.nodes)
    : drawn.nodes.find((node) => node.id === id);
  // A node that comes back was not chosen again.
  if (id !== chosen?.id) chooseNode(chosen?.id);
  return [chosen, chooseNode];
}

/** Ids are numbers in the order of the source: after an edit, that of a node may be another one's. */
function findSameNode(
  nodes: DiagramNode[],
  id: string | undefined,
  newNodes: DiagramNode[],
): DiagramNode | undefined {
  const node = nodes.find((candidate) => candidate.id === id);
  if (!node) return undefined;
  const isAlike = ({ kind, label, detail }: DiagramNode) =>
    kind === node.kind && label === node.label && withoutLine(detail) === withoutLine(node.detail);
  const alike = nodes.filter(isAlike);
  const newAlike = newNodes.filter(isAlike);
  return alike.length === newAlike.length ? newAlike[alike.indexOf(node)] : undefined;
}

/** A detail ends with the place of its call. */
const withoutLine = (detail?: string) => detail?.replace(/:\d+$/, "");
