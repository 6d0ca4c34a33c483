import { deserialize, serialize } from "node:v8";
import { lateModules } from "../../base/late-modules/index.ts";
import { readCacheEntry, readInspectionVersion, writeCacheEntry } from "../cache.ts";
import type { WorkflowScript } from "../scripts.ts";
import type { AnalyzedModule, WorkflowSourceAnalysis } from "../analysis.ts";
import type { WorkflowInspectionOptions } from "../types.ts";
import { leaveOutCopies } from "./copies.ts";
import { mergeWorkflowModules } from "./modules.ts";

/** The modules of a project as they were analysed last. */
interface KnownModules {
  /** What the analysis depends on besides the texts. */
  conditions: string;
  /** By path, with the text that was analysed. */
  modules: Map<string, { text: string; module: AnalyzedModule }>;
}

/** What the sources of a project say together. Only those that are new or changed are parsed. */
export function analyzeWorkflowScripts(
  options: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowSourceAnalysis {
  const { cwd, workflowDir } = options;
  const conditions = JSON.stringify([readInspectionVersion(), cwd]);
  const known = readKnownModules(options, conditions);
  const changed = scripts.filter(({ path, text }) => known.get(path)?.text !== text);
  if (changed.length > 0) {
    const analyzed = lateModules.sourceAnalysis().analyzeScripts(cwd, changed);
    for (const [index, module] of analyzed.entries()) {
      const { path, text } = changed[index]!;
      known.set(path, { text, module });
    }
    const modules = new Map(scripts.map(({ path }) => [path, known.get(path)!]));
    writeCacheEntry("modules", options, serialize({ conditions, modules } satisfies KnownModules));
  }
  const analyzed = scripts.map(({ path }) => known.get(path)!.module);
  return mergeWorkflowModules(leaveOutCopies(analyzed, workflowDir));
}

function readKnownModules(
  options: WorkflowInspectionOptions,
  conditions: string,
): KnownModules["modules"] {
  const entry = readCacheEntry("modules", options);
  try {
    const known = entry && (deserialize(entry) as KnownModules);
    if (known?.conditions === conditions) return known.modules;
  } catch {
    // A broken entry counts as none.
  }
  return new Map();
}
