import { createRequire } from "node:module";
import { findKnownCheck } from "./known-checks.ts";
import type * as ProjectAnalysis from "./project/index.ts";
import { readWorkflowScripts } from "./scripts.ts";
import type {
  WorkflowInspectionOptions,
  WorkflowProjectTypeInspection,
  WorkflowProjectTypeSource,
  WorkflowScriptCheck,
  WorkflowStructureInspection,
} from "./types.ts";

const require = createRequire(import.meta.url);

/** Loaded late: a run whose sources did not change needs none of it. */
const loadProjectAnalysis = () => require("./project/index.ts") as typeof ProjectAnalysis;

/** Everything that the sources of a project tell; nothing of them is run. */
export function inspectWorkflowStructure(
  options: WorkflowInspectionOptions,
): WorkflowStructureInspection {
  const scripts = readWorkflowScripts(options.workflowDir);
  return loadProjectAnalysis().createProjectStructure(options, scripts);
}

/** Whether the sources of a project keep the rules that it must keep to be run. */
export function inspectWorkflowScripts(options: WorkflowInspectionOptions): WorkflowScriptCheck {
  const scripts = readWorkflowScripts(options.workflowDir);
  return findKnownCheck(options, scripts) ?? loadProjectAnalysis().checkProject(options, scripts);
}

/** Which type of project the sources of a package declare. It reads no files. */
export function inspectWorkflowProjectTypeSources(
  sources: readonly WorkflowProjectTypeSource[],
): WorkflowProjectTypeInspection {
  return loadProjectAnalysis().inspectWorkflowProjectTypeSources(sources);
}
