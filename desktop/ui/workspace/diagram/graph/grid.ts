/** The grid that a diagram stands on, in pixels. A node may stand between two columns, never between rows. */
export const DIAGRAM_NODE_WIDTH = 220;
export const DIAGRAM_NODE_HEIGHT = 96;
const DIAGRAM_COLUMN_GAP = 56;
const DIAGRAM_ROW_GAP = 44;
export const DIAGRAM_PADDING_X = 24;
export const DIAGRAM_PADDING_Y = 20;

export function readColumnX(column: number): number {
  return DIAGRAM_PADDING_X + column * (DIAGRAM_NODE_WIDTH + DIAGRAM_COLUMN_GAP);
}

export function readRowY(row: number): number {
  return DIAGRAM_PADDING_Y + row * (DIAGRAM_NODE_HEIGHT + DIAGRAM_ROW_GAP);
}

/** The middle column of several. */
export function readCentre(startColumn: number, width: number): number {
  return startColumn + (width - 1) / 2;
}
