/** Which part of the graph the canvas shows, and how large. All lengths are pixels of the canvas. */
interface DiagramViewport {
  /** Where the graph's top left corner is. */
  x: number;
  y: number;
  scale: number;
}

interface Size {
  width: number;
  height: number;
}

/** Between the graph and the edge of the canvas. */
export const MARGIN = 12;

export function createInitialDiagramViewport(): DiagramViewport {
  return { x: MARGIN, y: MARGIN, scale: 1 };
}

function clampDiagramScale(scale: number): number {
  return Math.min(1.8, Math.max(0.35, scale));
}

/** The whole graph in the middle of the canvas, never enlarged; what is too large begins at the corner. */
export function fitDiagram(canvas: Size, graph: Size): DiagramViewport {
  if (canvas.width === 0 || canvas.height === 0) return createInitialDiagramViewport();
  const width = Math.max(1, canvas.width - 2 * MARGIN);
  const height = Math.max(1, canvas.height - 2 * MARGIN);
  const scale = clampDiagramScale(Math.min(1, width / graph.width, height / graph.height));
  return {
    x: Math.max(MARGIN, (canvas.width - graph.width * scale) / 2),
    y: Math.max(MARGIN, (canvas.height - graph.height * scale) / 2),
    scale,
  };
}

/** What is under the point stays there. */
export function zoomDiagramAt(
  viewport: DiagramViewport,
  factor: number,
  point: { x: number; y: number },
): DiagramViewport {
  const scale = clampDiagramScale(viewport.scale * factor);
  const ratio = scale / viewport.scale;
  return {
    x: point.x - (point.x - viewport.x) * ratio,
    y: point.y - (point.y - viewport.y) * ratio,
    scale,
  };
}

/**
 * The graph's corner stays while it is in sight, and else the middle of the canvas; but what has room there from end to
 * end is not pushed out of it.
 */
export function zoomDiagramBy(
  viewport: DiagramViewport,
  step: number,
  canvas: Size,
  graph: Size,
): DiagramViewport {
  const { width, height } = canvas;
  const isCornerInSight =
    viewport.x >= 0 && viewport.x < width && viewport.y >= 0 && viewport.y < height;
  const point = isCornerInSight ? viewport : { x: width / 2, y: height / 2 };
  const factor = (viewport.scale + step) / viewport.scale;
  const { x, y, scale } = zoomDiagramAt(viewport, factor, point);
  return {
    x: keepWhole(x, width - graph.width * scale),
    y: keepWhole(y, height - graph.height * scale),
    scale,
  };
}

function keepWhole(start: number, room: number): number {
  return room < 2 * MARGIN ? start : Math.min(Math.max(start, MARGIN), room - MARGIN);
}

/** Moves the graph as a page scrolls: up to its ends, and not at all where it can be seen from end to end. */
export function scrollDiagram(
  { x, y, scale }: DiagramViewport,
  turn: { x: number; y: number },
  canvas: Size,
  graph: Size,
): DiagramViewport {
  return {
    x: scroll(x, turn.x, canvas.width - graph.width * scale),
    y: scroll(y, turn.y, canvas.height - graph.height * scale),
    scale,
  };
}

/** Whoever has dragged it beyond an end comes back step by step. */
function scroll(start: number, turn: number, room: number): number {
  return turn > 0
    ? Math.max(start - turn, Math.min(start, room - MARGIN))
    : Math.min(start - turn, Math.max(start, MARGIN));
}
