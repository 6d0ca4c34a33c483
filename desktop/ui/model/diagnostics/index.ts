/** How the diagram, the output and the logs tell of a run: its states, times, values and failures. */
export { readWorkflowErrorDisplayMessage, readWorkflowReportErrorMessage } from "./failures.ts";
export {
  diagramStatus,
  formatDuration,
  formatJson,
  formatRunTime,
  removeTerminalCodes,
  type DiagramStatus,
} from "./formats.ts";
