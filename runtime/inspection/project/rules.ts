/** The rules for the names and the executor of a project, decided over all of its files. */
import { createProjectTypeRuleMessage } from "@orvanta/shared/project-types";
import type {
  ScriptDeclaration,
  ScriptNodeName,
  WorkflowOutputType,
  WorkflowSourceAnalysis,
} from "../analysis.ts";
import type { WorkflowStructureViolation } from "../types.ts";

const TEST_FILE = /\.(?:test|spec)\.ts$/;

/**
 * The broken rules for which a project may not run. Of all names, only those of nodes are compared: logs and diagram
 * tell steps apart by them, and those of a test never meet the program's. A constant may well be called like the node
 * that it holds. Whether an entrypoint's workflow is one shows in the run: a function or another folder may make it.
 */
export function findRefusals(
  analysis: WorkflowSourceAnalysis,
  options: { workflowName?: string },
): WorkflowStructureViolation[] {
  const nodeNames = analysis.nodeNames.filter(({ location }) => !TEST_FILE.test(location.file));
  const checked = { ...analysis, declarations: [], nodeNames, executorEntrypoints: [] };
  return findWorkflowScriptRuleViolations(checked, options);
}

/** Every broken rule, also those that hold nobody up. */
export function findWorkflowScriptRuleViolations(
  analysis: WorkflowSourceAnalysis,
  { workflowName }: { workflowName?: string } = {},
): WorkflowStructureViolation[] {
  const { declarations, nodeNames } = analysis;
  return [
    ...(analysis.executorDefinitionCount === 0 ? [createMissingExecutorViolation()] : []),
    ...analysis.executorConfigurationViolations,
    ...findDuplicateDeclarations(declarations),
    ...findDuplicateNodeNames(nodeNames),
    ...findDeclarationNodeNameConflicts(declarations, nodeNames),
    ...findUnknownWorkflowEntrypointReferences(analysis),
    ...findWorkflowOutputTypeViolations(analysis.workflowOutputTypes, workflowName),
  ];
}

export function createMissingExecutorViolation(): WorkflowStructureViolation {
  return {
    type: "invalid_executor_project_type",
    name: "executor",
    message: createProjectTypeRuleMessage(
      'Workflow must export workflow.defineExecutor({ projectType: "workflow" | "conversation", ... }).',
    ),
    locations: [],
  };
}

function findDuplicateDeclarations(declarations: ScriptDeclaration[]) {
  return findDuplicates(
    Map.groupBy(declarations, ({ scopeKey, normalizedName }) => `${scopeKey}\0${normalizedName}`),
    "duplicate_script_declaration",
    "script declaration",
  );
}

function findDuplicateNodeNames(nodeNames: ScriptNodeName[]) {
  return findDuplicates(groupByName(nodeNames), "duplicate_node_name", "node name");
}

function findDuplicates(
  groups: Map<string, (ScriptDeclaration | ScriptNodeName)[]>,
  type: WorkflowStructureViolation["type"],
  what: string,
): WorkflowStructureViolation[] {
  return [...groups.values()]
    .filter((group) => group.length > 1)
    .map((group) => ({
      type,
      name: group[0]!.name,
      message: `Duplicate ${what} "${group[0]!.name}".`,
      locations: group.map(({ location }) => location),
    }));
}

function groupByName(nodeNames: ScriptNodeName[]): Map<string, ScriptNodeName[]> {
  return Map.groupBy(nodeNames, ({ normalizedName }) => normalizedName);
}

function findDeclarationNodeNameConflicts(
  declarations: ScriptDeclaration[],
  nodeNames: ScriptNodeName[],
): WorkflowStructureViolation[] {
  const nodesByName = groupByName(nodeNames);
  return declarations.flatMap((declaration) => {
    const nodes = nodesByName.get(declaration.normalizedName);
    if (!nodes || !declaration.canConflictWithNode) return [];
    return {
      type: "declaration_conflicts_with_node",
      name: declaration.name,
      message: `Script declaration "${declaration.name}" conflicts with node name "${nodes[0]!.name}". Give one of them another name.`,
      locations: [declaration.location, ...nodes.map(({ location }) => location)],
    };
  });
}

function findUnknownWorkflowEntrypointReferences({
  executorProjectType,
  executorEntrypoints = [],
  workflowDefinitions,
}: WorkflowSourceAnalysis): WorkflowStructureViolation[] {
  if (executorProjectType !== "workflow") return [];
  return executorEntrypoints
    .filter(({ workflowKey }) => !workflowKey || !workflowDefinitions.has(workflowKey))
    .map(({ id, location }) => ({
      type: "invalid_workflow_entrypoints",
      name: id,
      message: `Workflow entrypoint "${id}" must reference a workflow defined with workflow.defineWorkflow(...) in this project.`,
      locations: [location],
    }));
}

/**
 * The type that describes the output of "daily-report" is called "WorkflowExecutorResultOfDailyReport": nobody gives
 * that name to a type of something else.
 */
export function createWorkflowOutputTypeName(workflowName: string): string {
  const words = workflowName.match(/[\p{L}\p{N}]+/gu) ?? [];
  const name = words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join("");
  return `WorkflowExecutorResultOf${name}`;
}

function findWorkflowOutputTypeViolations(
  outputTypes: WorkflowOutputType[],
  workflowName: string | undefined,
): WorkflowStructureViolation[] {
  if (!workflowName) return [];
  const expectedName = createWorkflowOutputTypeName(workflowName);
  return outputTypes
    .filter(({ name, extendsWorkflowExecutorResult }) => {
      return name === expectedName && !extendsWorkflowExecutorResult;
    })
    .map(({ name, location }) => ({
      type: "workflow_output_type_not_executor_result",
      name,
      message: `Workflow output type "${name}" must extend WorkflowExecutorResult.`,
      locations: [location],
    }));
}
