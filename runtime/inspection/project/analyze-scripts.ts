import path from "node:path";
import { deserialize, serialize } from "node:v8";
import { createFingerprint, readCacheEntry, writeCacheEntry } from "../cache.ts";
import type { WorkflowScript } from "../scripts.ts";
import type { AnalyzedModule, WorkflowSourceAnalysis } from "../source/analysis.ts";
import { loadSourceAnalysis } from "../source/load.ts";
import type { WorkflowInspectionOptions } from "../types.ts";
import { mergeWorkflowModules } from "./modules.ts";

/** What the sources of a project say together. Only those that are new or changed are parsed. */
export function analyzeWorkflowScripts(
  { cwd, workflowDir }: WorkflowInspectionOptions,
  scripts: WorkflowScript[],
): WorkflowSourceAnalysis {
  const root = path.resolve(cwd);
  const cacheEntry = `${createFingerprint(root, path.resolve(workflowDir))}.modules`;
  const known = readKnownModules(cacheEntry);
  const entries = scripts.map((script) => {
    const fingerprint = createFingerprint(root, script.path, script.text);
    return { script, fingerprint, module: known.get(fingerprint) };
  });

  const changed = entries.filter(({ module }) => !module);
  if (changed.length > 0) {
    const modules = loadSourceAnalysis().analyzeScripts(
      cwd,
      changed.map(({ script }) => script),
    );
    for (const [index, entry] of changed.entries()) entry.module = modules[index];
    writeCacheEntry(
      cacheEntry,
      serialize(new Map(entries.map(({ fingerprint, module }) => [fingerprint, module]))),
    );
  }
  return mergeWorkflowModules(entries.map(({ module }) => module!));
}

function readKnownModules(cacheEntry: string): Map<string, AnalyzedModule> {
  const content = readCacheEntry(cacheEntry);
  try {
    if (content) return deserialize(content) as Map<string, AnalyzedModule>;
  } catch {
    // An entry that another version of the runtime wrote, or a broken one, counts as none.
  }
  return new Map();
}
