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
  const moved = newNodes.find((candidate) => isSameCall(candidate, node));
  if (moved) return moved;
  // An edit of its own text leaves only the look of it, which others may share.
  const isAlike = ({ kind, label, detail }: DiagramNode) =>
    kind === node.kind && label === node.label && withoutLine(detail) === withoutLine(node.detail);
  const findAlike = (from: DiagramNode[], others: DiagramNode[]) =>
    from.filter(
      (candidate) => isAlike(candidate) && !others.some((other) => isSameCall(candidate, other)),
    );
  const alike = findAlike(nodes, newNodes);
  const newAlike = findAlike(newNodes, nodes);
  return alike.length === newAlike.length ? newAlike[alike.indexOf(node)] : undefined;
}

function isSameCall(a: DiagramNode, b: DiagramNode): boolean {
  return a.callKey !== undefined && a.callKey === b.callKey && a.kind === b.kind;
}

/** A detail ends with the place of its call. */
const withoutLine = (detail?: string) => detail?.replace(/:\d+$/, "");
