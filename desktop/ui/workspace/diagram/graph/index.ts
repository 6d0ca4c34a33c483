/** The graph of a workflow as records: what stands where, and what a run has made of it. */
export {
  buildDiagramGraph,
  layOutDiagram,
  layRunOntoDiagram,
  readDiagramRun,
  type DiagramPlan,
} from "./build-graph.ts";
export { DIAGRAM_NODE_HEIGHT, DIAGRAM_NODE_WIDTH } from "./grid.ts";
export type * from "./types.ts";
