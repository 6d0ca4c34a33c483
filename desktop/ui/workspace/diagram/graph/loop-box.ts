/** The box behind the body of a loop. It stays in the gaps of the grid, also where loops are nested. */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowStructureLoopItem } from "orvanta";
import { DIAGRAM_NODE_HEIGHT, DIAGRAM_NODE_WIDTH } from "./grid.ts";
import type { DiagramLoopGroup } from "./types.ts";

const DIAGRAM_LOOP_PADDING_X = 20;
/** Above the body, for the word that names the box and the number of rounds. */
const DIAGRAM_LOOP_HEADER_CLEARANCE = 38;
const DIAGRAM_LOOP_FOOTER_CLEARANCE = 32;
/** Between the edges of a box and those of a box inside it. */
const NESTED_GAP = 4;

type Place = { x: number; y: number };

/** `body` are the places of its nodes, or the free one of an empty body. */
export function createDiagramLoopGroup(
  item: WorkflowStructureLoopItem,
  body: Place[],
  nested: DiagramLoopGroup[],
): DiagramLoopGroup {
  const left = Math.min(
    ...body.map(({ x }) => x - DIAGRAM_LOOP_PADDING_X),
    ...nested.map(({ x }) => x - NESTED_GAP),
  );
  const right = Math.max(
    ...body.map(({ x }) => x + DIAGRAM_NODE_WIDTH + DIAGRAM_LOOP_PADDING_X),
    ...nested.map(({ x, width }) => x + width + NESTED_GAP),
  );
  const top = Math.min(...body.map(({ y }) => y)) - DIAGRAM_LOOP_HEADER_CLEARANCE;
  const bottom = Math.max(
    ...body.map(({ y }) => y + DIAGRAM_NODE_HEIGHT + DIAGRAM_LOOP_FOOTER_CLEARANCE),
    ...nested.map(({ y, height }) => y + height + NESTED_GAP),
  );
  return {
    id: item.loopId,
    source: item.source,
    label: i18n.t(item.source === "run-for" ? "runForLoop" : "runWhileLoop"),
    x: left,
    y: top,
    width: right - left,
    height: bottom - top,
  };
}
