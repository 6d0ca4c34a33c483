import { DIAGRAM_NODE_HEIGHT, DIAGRAM_NODE_WIDTH } from "./grid.ts";

interface Place {
  x: number;
  y: number;
}

/** From below the one node to above the other: down, across, and down again. */
export function routeDiagramEdge(from: Place, to: Place): string {
  const startX = from.x + DIAGRAM_NODE_WIDTH / 2;
  const startY = from.y + DIAGRAM_NODE_HEIGHT;
  const endX = to.x + DIAGRAM_NODE_WIDTH / 2;
  const bendY = startY + Math.max(16, (to.y - startY) / 2);
  if (startX === endX) return `M${startX} ${startY}V${to.y}`;
  return `M${startX} ${startY}V${bendY}H${endX}V${to.y}`;
}
