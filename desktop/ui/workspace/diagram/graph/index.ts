/** The graph of a workflow as records: what stands where, and what a run has made of it. */
export {
  buildDiagramGraph,
  layOutDiagram,
  layRunOntoDiagram,
  readDiagramRun,
} from "./build-graph.ts";
export type * from "./types.ts";
