/** Places the steps of a workflow on the grid, one below the other, and connects them. */
import { i18n } from "@orvanta/shared/i18n";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureLoopItem,
  WorkflowStructureNodeItem,
  WorkflowStructureTreeItem,
} from "orvanta";
import type { DiagramDefinitions } from "../details/index.ts";
import { readPathPlace, type DiagramBranch } from "../texts/index.ts";
import { readCentre, readColumnX, readRowY } from "./grid.ts";
import { createDiagramLoopGroup } from "./loop-box.ts";
import { measureDiagramItem, measureDiagramSequence } from "./measure.ts";
import {
  createDiagramBranchNode,
  createDiagramExecutionNode,
  createDiagramLoopNode,
  createDiagramPathNode,
  createDiagramProviderNode,
  type UnplacedNode,
} from "./nodes.ts";
import type { DiagramEdge, DiagramLoopGroup, DiagramNode } from "./types.ts";

/** Where the next step goes: the nodes that lead to it, and the first free row. */
export interface DiagramLayoutResult {
  /**
   * Several after a branch, one for each open end; the next step gets an edge from each of them.
   */
  leafIds: string[];
  nextRow: number;
}

/** The columns that a part of the diagram may take. */
interface Span {
  /**
   * Can be a fraction: an item one column wide, centred in a span of two that starts at 0, starts
   * at 0.5.
   */
  startColumn: number;
  width: number;
}

export type DiagramPath = DiagramBranch & { children: WorkflowStructureTreeItem[] };

export function readBranchPaths({ branches }: WorkflowStructureBranchItem): DiagramPath[] {
  // At least one path comes back in either case. The layout of a branch relies on this, as the
  // greatest row of no paths would be -Infinity.
  if (branches.length > 0) return branches;
  return [{ kind: "else", label: i18n.t("defaultBranch"), children: [] }];
}

/**
 * `place` is the index in the list from readBranchPaths, so the ids hold only as long as that
 * order does.
 */
export function readPathId({ branchId }: WorkflowStructureBranchItem, place: number): string {
  return `${branchId}-path-${place}`;
}

/** A diagram while it is laid out. */
export class DiagramLayout {
  readonly nodes: DiagramNode[] = [];
  readonly edges: Omit<DiagramEdge, "route">[] = [];
  readonly loops: DiagramLoopGroup[] = [];
  readonly #definitions: DiagramDefinitions;
  /** What the next node lies within. */
  readonly #surroundings: string[] = [];

  constructor(definitions: DiagramDefinitions) {
    this.#definitions = definitions;
  }

  /** Adds the node below those that lead to it. */
  add(
    node: UnplacedNode,
    { leafIds, nextRow }: DiagramLayoutResult,
    column: number,
  ): DiagramLayoutResult {
    const surroundings = this.#surroundings.join(", ") || undefined;
    this.nodes.push({ ...node, surroundings, x: readColumnX(column), y: readRowY(nextRow) });
    for (const from of leafIds) {
      // The running number keeps ids distinct, even for two edges between the same nodes.
      const id = `${from}->${node.id}-${this.edges.length + 1}`;
      this.edges.push({ id, from, to: node.id });
    }
    return { leafIds: [node.id], nextRow: nextRow + 1 };
  }

  layoutDiagramSequence(
    items: WorkflowStructureTreeItem[],
    { startColumn, width }: Span,
    start: DiagramLayoutResult,
  ): DiagramLayoutResult {
    // Each item starts from the end of the one before it. With no items, `start` comes back
    // unchanged, so the node of an empty path is itself the end that the next step joins.
    return items.reduce((end, item) => {
      const itemWidth = measureDiagramItem(item);
      const span = { startColumn: startColumn + (width - itemWidth) / 2, width: itemWidth };
      return this.#layoutItem(item, span, end);
    }, start);
  }

  /** The body of a loop, or the steps of a path. */
  #layoutWithin(
    place: string,
    ...sequence: Parameters<DiagramLayout["layoutDiagramSequence"]>
  ): DiagramLayoutResult {
    // Pushed after the head node has been added, so a loop or path is not listed among its own
    // surroundings. The pop has to follow, or later steps would seem to lie inside.
    this.#surroundings.push(place);
    const end = this.layoutDiagramSequence(...sequence);
    this.#surroundings.pop();
    return end;
  }

  #layoutItem(
    item: WorkflowStructureTreeItem,
    span: Span,
    start: DiagramLayoutResult,
  ): DiagramLayoutResult {
    switch (item.kind) {
      case "node": {
        const node = createDiagramExecutionNode(this.#definitions, item);
        return this.#layoutCall(item, node, span, start);
      }
      case "branch":
        return this.#layoutDiagramBranch(item, span, start);
      case "loop":
        return this.#layoutDiagramLoop(item, span, start);
      case "sequence":
        return this.layoutDiagramSequence(item.children, span, start);
    }
  }

  /** The node of a call, below that of its model provider. */
  #layoutCall(
    item: WorkflowStructureNodeItem,
    node: UnplacedNode,
    { startColumn, width }: Span,
    start: DiagramLayoutResult,
  ): DiagramLayoutResult {
    const column = readCentre(startColumn, width);
    const provider = createDiagramProviderNode(this.#definitions, item);
    // The provider is added first and takes the row and the incoming edges; the call then hangs
    // from it alone, one row lower.
    return this.add(node, provider ? this.add(provider, start, column) : start, column);
  }

  #layoutDiagramBranch(
    item: WorkflowStructureBranchItem,
    span: Span,
    start: DiagramLayoutResult,
  ): DiagramLayoutResult {
    const node = createDiagramBranchNode(this.#definitions, item);
    const decision =
      item.source === "question-classifier"
        ? this.#layoutCall(item.decision, node, span, start)
        : this.add(node, start, readCentre(span.startColumn, span.width));
    let { startColumn } = span;
    // Paths stand side by side from left to right. Each moves startColumn on by its own width, so
    // widths of 1 and 2 start at 0 and 1. All begin from the same decision, which puts their nodes
    // in one row.
    const ends = readBranchPaths(item).map((path, place) => {
      const pathSpan = { startColumn, width: measureDiagramSequence(path.children) };
      startColumn += pathSpan.width;
      const pathNode = createDiagramPathNode(readPathId(item, place), path);
      const begin = this.add(pathNode, decision, readCentre(pathSpan.startColumn, pathSpan.width));
      return this.#layoutWithin(readPathPlace(node, path), path.children, pathSpan, begin);
    });
    // The next step is joined to the ends of all paths and goes below the longest.
    return {
      leafIds: ends.flatMap(({ leafIds }) => leafIds),
      nextRow: Math.max(...ends.map(({ nextRow }) => nextRow)),
    };
  }

  #layoutDiagramLoop(
    item: WorkflowStructureLoopItem,
    span: Span,
    start: DiagramLayoutResult,
  ): DiagramLayoutResult {
    const column = readCentre(span.startColumn, span.width);
    const node = createDiagramLoopNode(this.#definitions, item);
    const head = this.add(node, start, column);
    // Counts taken before the body is laid out, so that the slices below hold just what the body
    // added, including loops deeper inside.
    const [firstNode, firstLoop] = [this.nodes.length, this.loops.length];
    const place = [node.label, node.detail].filter(Boolean).join(": ");
    const end = this.#layoutWithin(place, item.children, span, head);
    const body = this.nodes.slice(firstNode);
    const free = { x: readColumnX(column), y: readRowY(head.nextRow) };
    const nested = this.loops.slice(firstLoop);
    // Added after its body, so inner boxes precede outer ones in the list. An empty body lends the
    // box its free place, as there is no node to measure.
    this.loops.push(createDiagramLoopGroup(item, body.length > 0 ? body : [free], nested));
    // An empty body leaves its row free.
    return { leafIds: end.leafIds, nextRow: Math.max(end.nextRow, head.nextRow + 1) };
  }
}
