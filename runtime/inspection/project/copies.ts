import path from "node:path";
import type { AnalyzedModule } from "../analysis.ts";
import { resolveWorkflowModulePath, type ModulesByPath } from "./workflow-resolution.ts";

/**
 * The modules of a project without copies of others, such as `index copy.ts` or an editor's history. One that
 * the entry module isn't seen to lead to may be loaded all the same, so it is left out only where it repeats the
 * executor or the name of a step.
 */
export function leaveOutCopies(modules: AnalyzedModule[], workflowDir: string): AnalyzedModule[] {
  const entryPath = path.resolve(workflowDir, "index.ts");
  const modulesByPath = new Map(modules.map((module) => [module.filePath, module]));
  if (!modulesByPath.has(entryPath)) return modules;
  const program = followImports(modulesByPath, entryPath);
  if (program.size === modules.length) return modules;
  const isOfProgram = ({ filePath }: AnalyzedModule) => program.has(filePath);
  const known = new Set(modules.filter(isOfProgram).flatMap(listParts));
  return modules.filter((module) => {
    if (isOfProgram(module)) return true;
    const parts = listParts(module);
    const isCopy = parts.some((part) => known.has(part));
    if (!isCopy) for (const part of parts) known.add(part);
    return !isCopy;
  });
}

/** The paths of the entry module and of all that it leads to. */
function followImports(modules: ModulesByPath, entryPath: string): Set<string> {
  const found = new Set([entryPath]);
  for (const filePath of found) {
    for (const specifier of modules.get(filePath)!.bindings.moduleSpecifiers) {
      const target = resolveWorkflowModulePath(modules, filePath, specifier);
      if (target) found.add(target);
    }
  }
  return found;
}

function listParts({ analysis }: AnalyzedModule): string[] {
  const { executorDefinitionCount, nodeNames } = analysis;
  return [
    ...(executorDefinitionCount > 0 ? ["executor"] : []),
    ...nodeNames.map(({ normalizedName }) => `step ${normalizedName}`),
  ];
}
