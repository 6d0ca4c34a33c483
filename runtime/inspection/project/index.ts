/** What the sources of a project tell, once they have to be looked at. */
import path from "node:path";
import { rememberCheck } from "../known-checks.ts";
import type { WorkflowScript } from "../scripts.ts";
import type {
  WorkflowInspectionOptions,
  WorkflowScriptCheck,
  WorkflowStructureInspection,
} from "../types.ts";
import { analyzeWorkflowScripts } from "./analyze-scripts.ts";
import { createMissingExecutorViolation, findWorkflowScriptRuleViolations } from "./rules.ts";
import { createEmptyStructure, createWorkflowStructureInspection } from "./structure.ts";

export { inspectWorkflowProjectTypeSources } from "./project-type-sources.ts";

export function checkProject(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowScriptCheck {
  return scripts.length === 0
    ? { definedNodes: [], violations: [createMissingExecutorViolation()] }
    : analyzeProject(options, scripts).check;
}

export function createProjectStructure(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowStructureInspection {
  const { cwd, workflowName, workflowDir } = options;
  if (scripts.length === 0) return createEmptyStructure(workflowName, workflowDir);
  const { analysis, check, scriptPaths } = analyzeProject(options, scripts);
  return createWorkflowStructureInspection({
    workflowName,
    workflowDir,
    files: scriptPaths.map((scriptPath) => path.relative(cwd, scriptPath)),
    analysis,
    violations: check.violations,
  });
}

function analyzeProject(options: WorkflowInspectionOptions, scripts: WorkflowScript[]) {
  const sorted = scripts.toSorted(comparePaths);
  const analysis = analyzeWorkflowScripts(options, sorted);
  const check: WorkflowScriptCheck = {
    definedNodes: analysis.definedNodes,
    violations: findWorkflowScriptRuleViolations(analysis, options),
  };
  rememberCheck(options, scripts, check);
  return { analysis, check, scriptPaths: sorted.map((script) => script.path) };
}

let pathOrder: Intl.Collator | undefined;

/**
 * The order decides which of several executors wins, so one collator serves the whole process. It is
 * made for the first comparison: that takes a while, and a project may well be a single file.
 */
function comparePaths(a: WorkflowScript, b: WorkflowScript): number {
  pathOrder ??= new Intl.Collator();
  return pathOrder.compare(a.path, b.path);
}
