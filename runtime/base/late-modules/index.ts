/**
 * Modules that a run does not need to begin. The time to a run's first event grows with every module
 * that is loaded before it, so these wait until something of them is called. They are not imported then,
 * because most of those who call can't wait.
 */
import { createRequire } from "node:module";

const load = createRequire(import.meta.url);

export const lateModules = {
  compiler: (): typeof import("../../runner/compile.ts") => load("../../runner/compile.ts"),
  controlFlow: (): typeof import("../../core/control-flow/index.ts") =>
    load("../../core/control-flow/index.ts"),
  files: (): typeof import("../../stores/files/index.ts") => load("../../stores/files/index.ts"),
  installation: (): typeof import("../../runner/installation.ts") =>
    load("../../runner/installation.ts"),
  knowledge: (): typeof import("../../stores/knowledge/index.ts") =>
    load("../../stores/knowledge/index.ts"),
  models: (): typeof import("../../stores/models/index.ts") => load("../../stores/models/index.ts"),
  packageNames: (): typeof import("../../runner/package-names.ts") =>
    load("../../runner/package-names.ts"),
  pathAliases: (): typeof import("../../runner/path-aliases.ts") =>
    load("../../runner/path-aliases.ts"),
  projectAnalysis: (): typeof import("../../inspection/project/index.ts") =>
    load("../../inspection/project/index.ts"),
  remoteValues: (): typeof import("../../stores/persistent-values/index.ts") =>
    load("../../stores/persistent-values/index.ts"),
  resourceNodes: (): typeof import("../../core/nodes/resources/index.ts") =>
    load("../../core/nodes/resources/index.ts"),
  /** What needs a syntax tree. It takes longer than a small run. */
  sourceAnalysis: (): typeof import("../../inspection/source/index.ts") =>
    load("../../inspection/source/index.ts"),
  tokenUsage: (): typeof import("../../stores/token-usage/index.ts") =>
    load("../../stores/token-usage/index.ts"),
  toolPermissions: (): typeof import("../../core/tool-permissions/index.ts") =>
    load("../../core/tool-permissions/index.ts"),
  transformer: (): typeof import("../../runner/transform.ts") => load("../../runner/transform.ts"),
  userInput: (): typeof import("../../core/user-input/index.ts") =>
    load("../../core/user-input/index.ts"),
};
