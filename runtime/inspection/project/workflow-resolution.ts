/** Follows names from module to module to the workflow that they stand for. */
import path from "node:path";
import { createWorkflowDefinitionKey, type AnalyzedModule } from "../analysis.ts";

interface ResolvedWorkflowDefinition {
  key: string;
  name: string;
}

/** The analysed modules of a project by absolute path. */
export type ModulesByPath = ReadonlyMap<string, AnalyzedModule>;

/** The workflow that a name stands for in a file, wherever it is defined. */
export function resolveWorkflowDefinition(
  modules: ModulesByPath,
  filePath: string,
  localName: string,
): ResolvedWorkflowDefinition | undefined {
  return resolveLocal(modules, filePath, localName, new Set());
}

/** `steps` are the names on the way so far; one that comes again leads in a circle. */
function resolveLocal(
  modules: ModulesByPath,
  filePath: string,
  name: string,
  steps: Set<string>,
): ResolvedWorkflowDefinition | undefined {
  const module = modules.get(filePath);
  if (!module || !takeStep(steps, "local", filePath, name)) return undefined;
  const key = createWorkflowDefinitionKey(filePath, name);
  const workflowName = module.analysis.workflowDefinitions.get(key);
  if (workflowName !== undefined) return { key, name: workflowName };
  const imported = module.bindings.imports.get(name);
  if (!imported) return undefined;
  const target = resolveWorkflowModulePath(modules, filePath, imported.moduleSpecifier);
  return target ? resolveExport(modules, target, imported.importedName, steps) : undefined;
}

function resolveExport(
  modules: ModulesByPath,
  filePath: string,
  name: string,
  steps: Set<string>,
): ResolvedWorkflowDefinition | undefined {
  const module = modules.get(filePath);
  if (!module || !takeStep(steps, "export", filePath, name)) return undefined;
  const { exports, exportAllModuleSpecifiers } = module.bindings;
  const exported = exports.get(name);
  if (exported && "localName" in exported) {
    return resolveLocal(modules, filePath, exported.localName, steps);
  }
  if (exported) {
    const target = resolveWorkflowModulePath(modules, filePath, exported.moduleSpecifier);
    return target ? resolveExport(modules, target, exported.importedName, steps) : undefined;
  }

  // A name that two modules define differently is ambiguous and stands for nothing.
  let found: ResolvedWorkflowDefinition | undefined;
  for (const specifier of exportAllModuleSpecifiers) {
    const target = resolveWorkflowModulePath(modules, filePath, specifier);
    const candidate = target && resolveExport(modules, target, name, new Set(steps));
    if (!candidate) continue;
    if (found && found.key !== candidate.key) return undefined;
    found = candidate;
  }
  return found;
}

function takeStep(steps: Set<string>, ...step: [kind: string, file: string, name: string]) {
  const key = step.join("\0");
  if (steps.has(key)) return false;
  steps.add(key);
  return true;
}

/**
 * The analysed module that a relative specifier names, however the author writes it: with the
 * extension of the source or of a later build, with none, or as a folder.
 */
export function resolveWorkflowModulePath(
  modules: ModulesByPath,
  fromFilePath: string,
  moduleSpecifier: string,
): string | undefined {
  if (!moduleSpecifier.startsWith(".")) return undefined;
  const base = path.resolve(path.dirname(fromFilePath), moduleSpecifier);
  if (modules.has(base)) return base;
  const stems = [base, base.replace(/\.[cm]?jsx?$/, "")];
  const candidates = stems.flatMap((stem) => [`${stem}.ts`, path.join(stem, "index.ts")]);
  return candidates.find((candidate) => modules.has(candidate));
}
