export { CallLocations } from "./call-locations.ts";
export { callHooks, combineNodeExecutionHooks } from "./node-hooks.ts";
export {
  createNodeExecutionReporter,
  type NodeExecutionReporter,
  type WorkflowFinish,
  type NodeExecutionReporterOptions,
} from "./reporter.ts";
export type * from "./types.ts";
