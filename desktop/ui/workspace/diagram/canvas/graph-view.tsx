import { useLayoutEffect, useMemo, useRef, type ReactNode } from "react";
import { joinClassNames } from "../../../kit/theme/index.ts";
import type { DiagramGraph, DiagramLoopGroup } from "../graph/index.ts";
import { DiagramEdgePath } from "./edge-path.tsx";
import styles from "./graph-view.module.css";
import { DiagramLoopGroupView } from "./loop-group.tsx";
import { DiagramNodeView } from "./node-view.tsx";
import { useDiagramViewport } from "./use-viewport.ts";
import { DiagramViewControls } from "./view-controls.tsx";

interface DiagramGraphViewProps {
  graph: DiagramGraph;
  selectedNodeId?: string;
  onSelectNode(nodeId: string): void;
  /** Stands on the canvas, above the graph. */
  caption?: ReactNode;
}

/** The graph on a canvas that the user moves and zooms. */
export function DiagramGraphView(props: DiagramGraphViewProps) {
  const { graph, selectedNodeId, onSelectNode, caption } = props;
  const canvas = useRef<HTMLDivElement>(null);
  const view = useDiagramViewport(canvas, graph);
  const { x, y, scale } = view.viewport;
  const { showNode } = view;
  useLayoutEffect(() => {
    // The details that open below the canvas take a part of it.
    const chosen = canvas.current!.querySelector<HTMLElement>("[data-kind][aria-pressed=true]");
    if (chosen) showNode(chosen);
  }, [selectedNodeId, showNode]);
  // Moving and zooming leave what is drawn as it is.
  const drawing = useMemo(
    () => <Drawing graph={graph} selectedNodeId={selectedNodeId} onSelectNode={onSelectNode} />,
    [graph, selectedNodeId, onSelectNode],
  );
  return (
    <div
      ref={canvas}
      className={joinClassNames(styles.canvas, view.isPanning && styles.panning)}
      onPointerDown={view.startPan}
      onFocus={view.showFocus}
      // The browser would scroll to the same node, but can't everywhere.
      onScroll={(event) => event.currentTarget.scrollTo(0, 0)}
    >
      <div
        className={styles.graph}
        style={{
          width: graph.width,
          height: graph.height,
          transform: `translate(${x}px, ${y}px) scale(${scale})`,
        }}
      >
        {drawing}
      </div>
      {caption}
      <DiagramViewControls view={view} />
    </div>
  );
}

/** From the lowest to the highest: boxes of loops, edges, nodes. */
function Drawing(props: Pick<DiagramGraphViewProps, "graph" | "selectedNodeId" | "onSelectNode">) {
  const { graph, selectedNodeId, onSelectNode } = props;
  const { nodes, edges, loops, width, height } = graph;
  return (
    <>
      <div aria-hidden>
        {loops.toSorted(compareDiagramLoopGroups).map((loop) => (
          <DiagramLoopGroupView key={loop.id} {...loop} />
        ))}
      </div>
      <svg width={width} height={height} className={styles.edges} aria-hidden>
        {edges.map(({ id, route, status }) => (
          <DiagramEdgePath key={id} route={route} status={status} />
        ))}
      </svg>
      {nodes.map((node) => (
        <DiagramNodeView
          key={node.id}
          node={node}
          selected={node.id === selectedNodeId}
          onSelect={onSelectNode}
        />
      ))}
    </>
  );
}

/** The larger first, so that a loop lies on the one around it. */
function compareDiagramLoopGroups(a: DiagramLoopGroup, b: DiagramLoopGroup): number {
  return b.width * b.height - a.width * a.height;
}
