/**
 * Modules that a run does not need to begin. The time to a run's first event grows with every module
 * that is loaded before it, so these wait until something of them is called.
 */
import { createRequire } from "node:module";

const load = createRequire(import.meta.url);

export const lateModules = {
  controlFlow: (): typeof import("../control-flow/index.ts") => load("../control-flow/index.ts"),
  files: (): typeof import("../../stores/files/index.ts") => load("../../stores/files/index.ts"),
  knowledge: (): typeof import("../../stores/knowledge/index.ts") =>
    load("../../stores/knowledge/index.ts"),
  models: (): typeof import("../../stores/models/index.ts") => load("../../stores/models/index.ts"),
  resourceNodes: (): typeof import("../nodes/resources/index.ts") =>
    load("../nodes/resources/index.ts"),
  tokenUsage: (): typeof import("../../stores/token-usage/index.ts") =>
    load("../../stores/token-usage/index.ts"),
  toolPermissions: (): typeof import("../tool-permissions/index.ts") =>
    load("../tool-permissions/index.ts"),
  userInput: (): typeof import("../user-input/index.ts") => load("../user-input/index.ts"),
};
