/** Everything that the host does through the command-line tool but runs. */
export { createToolHandlers } from "./handlers.ts";
export { OutputEnd } from "./output-end.ts";
export { ToolRequests, type ToolRequest } from "./requests.ts";
export type { ParamResolveRequest } from "./resolve-params.ts";
export {
  createRuntimeLocaleEnv,
  DESKTOP_PLATFORM_ENV,
  runTool,
  type ToolHost,
  type ToolSettings,
} from "./run-tool.ts";
export { inspectLocalProjectStructure } from "./structure.ts";
export type { OrvantaCliResult } from "./workspace-commands.ts";
