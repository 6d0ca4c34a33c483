export {
  formatWorkflowStructureError,
  inspectWorkspaceWorkflowStructureFromCli,
  runExecutorCli,
  runWorkspaceWorkflowReportFromCli,
} from "./executor-cli.ts";
