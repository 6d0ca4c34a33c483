/** The steps of a workflow as a graph, with a run laid onto it. Loaded when it is first shown. */
export { RunDiagramWorkspace } from "./run-diagram-workspace.tsx";
