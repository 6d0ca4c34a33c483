/** Everything that the host does through the command-line tool but runs. */
export { OutputEnd } from "./output-end.ts";
export { ToolRequests, type ToolRequest } from "./requests.ts";
export {
  resolveLocalProjectParams,
  type ParamResolveAnswer,
  type ParamResolveRequest,
} from "./resolve-params.ts";
export {
  createRuntimeLocaleEnv,
  DESKTOP_PLATFORM_ENV,
  runTool,
  type ToolHost,
  type ToolSettings,
} from "./run-tool.ts";
export { inspectLocalProjectStructure, type LocalStructureInspectionResult } from "./structure.ts";
export {
  assertOrvantaCliPublishCapabilities,
  downloadWorkflowFilesWithCli,
  runOrvantaCli,
  uploadWorkflowFilesWithCli,
  type OrvantaCliResult,
} from "./workspace-commands.ts";
