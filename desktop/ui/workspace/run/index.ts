/** Where a user runs a workflow and finds its earlier runs. */
export { WorkflowRunWorkspace } from "./workflow-run-workspace.tsx";
