import path from "node:path";
import { lateModules } from "../base/late-modules/index.ts";
import { findKnownCheck } from "./known-checks.ts";
import { readWorkflowScripts } from "./scripts.ts";
import type {
  WorkflowInspectionOptions,
  WorkflowProjectTypeInspection,
  WorkflowProjectTypeSource,
  WorkflowScriptCheck,
  WorkflowStructureInspection,
} from "./types.ts";

/** A run whose sources did not change needs none of it. */
const { projectAnalysis } = lateModules;

/** Everything that the sources of a project tell; nothing of them is run. */
export function inspectWorkflowStructure(
  options: WorkflowInspectionOptions,
): WorkflowStructureInspection {
  const scripts = readWorkflowScripts(options.workflowDir);
  return projectAnalysis().createProjectStructure(withAbsoluteCwd(options), scripts);
}

/** Whether the sources of a project keep the rules that it must keep to be run. */
export function inspectWorkflowScripts(relative: WorkflowInspectionOptions): WorkflowScriptCheck {
  const options = withAbsoluteCwd(relative);
  const scripts = readWorkflowScripts(options.workflowDir);
  return findKnownCheck(options, scripts) ?? projectAnalysis().checkProject(options, scripts);
}

/** What is found for a project then holds wherever a process stands. */
function withAbsoluteCwd(options: WorkflowInspectionOptions): WorkflowInspectionOptions {
  return { ...options, cwd: path.resolve(options.cwd) };
}

/** Which type of project the sources of a package declare. It reads no files. */
export function inspectWorkflowProjectTypeSources(
  sources: readonly WorkflowProjectTypeSource[],
): WorkflowProjectTypeInspection {
  return projectAnalysis().inspectWorkflowProjectTypeSources(sources);
}
