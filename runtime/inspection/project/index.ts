/** What the sources of a project tell, once they have to be looked at. */
import path from "node:path";
import { createChecksum } from "../../base/checksum/index.ts";
import { rememberCheck } from "../known-checks.ts";
import type { WorkflowScript } from "../scripts.ts";
import type { WorkflowSourceAnalysis } from "../analysis.ts";
import type {
  WorkflowCheckedSource,
  WorkflowInspectionOptions,
  WorkflowScriptCheck,
  WorkflowStructureInspection,
} from "../types.ts";
import { analyzeWorkflowScripts } from "./analyze-scripts.ts";
import { createMissingExecutorViolation, findRefusals } from "./rules.ts";
import { createEmptyStructure, createWorkflowStructureInspection } from "./structure.ts";

export { inspectWorkflowProjectTypeSources } from "./project-type-sources.ts";

export function checkProject(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowScriptCheck {
  if (scripts.length === 0) {
    // This answer is returned before anything is analysed, and it is not remembered.
    return { definedNodes: [], sources: [], violations: [createMissingExecutorViolation()] };
  }
  // Sorting makes a copy, so `scripts` keeps the order in which the caller passed it.
  const analysis = analyzeWorkflowScripts(options, scripts.toSorted(comparePaths));
  const check: WorkflowScriptCheck = {
    definedNodes: analysis.definedNodes,
    sources: listSources(options, scripts, analysis),
    violations: findRefusals(analysis, options),
  };
  // The scripts are stored in the caller's order, not the sorted one, because `findKnownCheck`
  // compares them as serialized text: the same scripts in another order would not be recognised.
  rememberCheck(options, scripts, check);
  return check;
}

/**
 * Pairs the checksum of a script with the places of its structure API calls. Scripts without such
 * a call are left out, so the result can be shorter than `scripts`.
 */
function listSources(
  { cwd }: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
  { structureApiCalls }: WorkflowSourceAnalysis,
): WorkflowCheckedSource[] {
  const calls = structureApiCalls.map(({ location }) => location).filter(({ call }) => call);
  const callsByFile = Map.groupBy(calls, ({ file }) => file);
  return scripts.flatMap((script) => {
    // Locations are looked up by path relative to `cwd`, so the script's absolute path has to be
    // converted first; otherwise nothing would match.
    const own = callsByFile.get(path.relative(cwd, script.path));
    return own ? { checksum: createChecksum(script.text), calls: own } : [];
  });
}

/**
 * Takes the same sorted route through the analysis as `checkProject`, so both pick the same
 * executor settings and can reuse the same cached modules. It applies no rules and remembers no
 * check.
 */
export function createProjectStructure(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowStructureInspection {
  const { cwd, workflowName, workflowDir } = options;
  if (scripts.length === 0) return createEmptyStructure(workflowName, workflowDir);
  const sorted = scripts.toSorted(comparePaths);
  const analysis = analyzeWorkflowScripts(options, sorted);
  // The file list comes from the scripts, not from the analysis, so it also names modules that
  // were left out as copies.
  return createWorkflowStructureInspection({
    workflowName,
    workflowDir,
    files: sorted.map((script) => path.relative(cwd, script.path)),
    analysis,
  });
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
