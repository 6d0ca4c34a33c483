/** What the files of a project say together. */
import type {
  AnalyzedModule,
  WorkflowSourceAnalysis,
  WorkflowSourceEntrypoint,
} from "../analysis.ts";
import { offsetWorkflowStructureTreeCallOrder } from "./call-order.ts";
import type { WorkflowStructureWarning } from "../types.ts";
import { resolveWorkflowDefinition, type ModulesByPath } from "./workflow-resolution.ts";

/**
 * The record of all files. Lists follow the order of the modules and are numbered through; of the
 * executor's settings, the first module that has one gives it.
 */
export function mergeWorkflowModules(modules: AnalyzedModule[]): WorkflowSourceAnalysis {
  const analyses = modules.map(({ analysis }) => analysis);
  const modulesByPath = new Map(modules.map((module) => [module.filePath, module]));
  const { executorProjectType, structureWarnings } = mergeProjectTypes(modules);
  // The module is kept, not just its list, because workflow references have to be resolved from
  // the file that wrote them. An empty list counts as declared too.
  const declaring = modules.find(({ analysis }) => analysis.executorEntrypoints);

  // Where two modules use the same key, the maps of workflow definitions and imported names keep
  // the later module's entry, unlike the executor's settings, where the first wins.
  return {
    declarations: analyses.flatMap(({ declarations }) => declarations),
    nodeNames: analyses.flatMap(({ nodeNames }) => nodeNames),
    definedNodes: numberThrough(analyses.flatMap(({ definedNodes }) => definedNodes)),
    workflowOutputTypes: analyses.flatMap(({ workflowOutputTypes }) => workflowOutputTypes),
    structureNodes: numberThrough(analyses.flatMap(({ structureNodes }) => structureNodes)),
    structureCalls: [],
    structureApiCalls: numberThrough(
      analyses.flatMap(({ structureApiCalls }) => structureApiCalls),
    ),
    structureTrees: mergeTrees(analyses),
    structureVariables: analyses.flatMap(({ structureVariables }) => structureVariables),
    structureWarnings,
    executorDefinitionCount: analyses.reduce(
      (count, { executorDefinitionCount }) => count + executorDefinitionCount,
      0,
    ),
    executorProjectType,
    executorConfigurationViolations: analyses.flatMap(
      ({ executorConfigurationViolations }) => executorConfigurationViolations,
    ),
    executorParams: findFirst(analyses, "executorParams"),
    executorParamResolver: findFirst(analyses, "executorParamResolver"),
    executorTools: findFirst(analyses, "executorTools"),
    executorConversation: findFirst(analyses, "executorConversation"),
    executorTokenUsage: findFirst(analyses, "executorTokenUsage"),
    executorRegistry: findFirst(analyses, "executorRegistry"),
    executorDefaultEntrypoint: findFirst(analyses, "executorDefaultEntrypoint"),
    executorEntrypoints: declaring && resolveEntrypoints(modulesByPath, declaring),
    workflowDefinitions: new Map(
      analyses.flatMap(({ workflowDefinitions }) => [...workflowDefinitions]),
    ),
    importedNames: new Map(modules.flatMap(listRenamedImports)),
  };
}

/**
 * Gives the local name and the exported one for imports such as `{ a as b }`, here `b` to `a`.
 * Default imports are skipped, since "default" says nothing about the name in the other file.
 */
function listRenamedImports({ bindings }: AnalyzedModule): [string, string][] {
  return [...bindings.imports]
    .filter(([name, { importedName }]) => name !== importedName && importedName !== "default")
    .map(([name, { importedName }]) => [name, importedName]);
}

/**
 * Looks up one setting at a time, so different settings may come from different modules. Without a
 * module that has one, the result is undefined.
 */
function findFirst<Key extends keyof WorkflowSourceAnalysis>(
  analyses: WorkflowSourceAnalysis[],
  key: Key,
): WorkflowSourceAnalysis[Key] | undefined {
  // An empty text is no value either; an empty list is one.
  return analyses.find((analysis) => analysis[key])?.[key];
}

/**
 * Replaces the numbers that were given per file: lists numbered 1, 2 and 1, 2, 3 become 1 to 5.
 * The items are copied, because the originals belong to the modules, which the merge must leave as
 * they are.
 */
function numberThrough<Item extends { order: number }>(items: Item[]): Item[] {
  return items.map((item, index) => ({ ...item, order: index + 1 }));
}

function mergeTrees(analyses: WorkflowSourceAnalysis[]) {
  let callCount = 0;
  return analyses.flatMap(({ structureTrees, structureCalls }) => {
    // Taken before this module's calls are added, so the first module gets 0. If it has 2 calls,
    // the next module's call 1 becomes 3.
    const offset = callCount;
    // Counts the calls of a module even if it has no trees, so numbers follow the calls in the
    // files and not the trees that are shown.
    callCount += structureCalls.length;
    return structureTrees.map((tree) => offsetWorkflowStructureTreeCallOrder(tree, offset));
  });
}

function mergeProjectTypes(
  modules: AnalyzedModule[],
): Pick<WorkflowSourceAnalysis, "executorProjectType" | "structureWarnings"> {
  const structureWarnings: WorkflowStructureWarning[] = [];
  let kept: WorkflowSourceAnalysis["executorProjectType"];
  for (const { analysis, start } of modules) {
    structureWarnings.push(...analysis.structureWarnings);
    const type = analysis.executorProjectType;
    // Set by the first module that declares a type and never replaced after that; modules without
    // a type before it leave it undefined.
    kept ??= type;
    if (!type || type === kept) continue;
    // Comparison is with the kept type, not the previous one: for conversation, workflow, workflow
    // there are two warnings, each at the start of the module that disagrees. The modules' own
    // warnings come before the conflict that their module adds.
    structureWarnings.push({
      message: `Workflow sources declare conflicting executor project types: ${kept}, ${type}. The first type will be used for structure preview.`,
      location: start,
    });
  }
  return { executorProjectType: kept, structureWarnings };
}

function resolveEntrypoints(
  modules: ModulesByPath,
  { filePath, analysis }: AnalyzedModule,
): WorkflowSourceEntrypoint[] | undefined {
  return analysis.executorEntrypoints?.map((entrypoint) => {
    const { workflowRef = "" } = entrypoint;
    const definition = resolveWorkflowDefinition(modules, filePath, workflowRef);
    // An unresolved reference does not drop the entrypoint. It stays in the list with an undefined
    // key and name.
    return { ...entrypoint, workflowKey: definition?.key, workflowName: definition?.name };
  });
}
