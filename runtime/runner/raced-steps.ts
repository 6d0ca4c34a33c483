import { lateModules } from "../base/late-modules/index.ts";
import type { NodeExecutionReport } from "../core/report/types.ts";
import { readWorkflowScripts, type WorkflowStructureLocation } from "../inspection/index.ts";

/** Tells the losers of a race from steps that a workflow has left behind because an `await` is missing. */
export function markRacedSteps(
  steps: NodeExecutionReport[],
  cwd: string,
  workflowDir: string,
): void {
  const places = new Set(findRacedCalls(cwd, workflowDir).map(formatPlace));
  for (const step of steps) {
    if (step.location && places.has(formatPlace(step.location))) step.isRaced = true;
  }
}

function findRacedCalls(cwd: string, workflowDir: string): WorkflowStructureLocation[] {
  try {
    const scripts = readWorkflowScripts(workflowDir);
    // Most projects have no race. Finding out where takes as long as a small run.
    const hasRace = scripts.some(({ text }) => /\bPromise\.(race|any)\b/.test(text));
    return hasRace ? lateModules.sourceAnalysis().findRacedCalls(cwd, scripts) : [];
  } catch {
    return []; // The run is over, and its report matters more.
  }
}

function formatPlace({ file, line, column }: WorkflowStructureLocation): string {
  return `${file}:${line}:${column}`;
}
