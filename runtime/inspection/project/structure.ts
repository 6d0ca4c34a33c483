/*
 * Puts the analysis of a project's sources into the one object that readers of an inspection get.
 * A folder without sources takes a fixed result with a single violation. Otherwise one index of
 * nodes by id serves the definitions, the variables and the conversion of the trees, and a common
 * part goes into both shapes. The project type then decides whether entrypoints with executions of
 * their own follow, or one execution over all trees.
 */
import { createProjectTypeRuleMessage } from "@orvanta/shared/project-types";
import { toRecord } from "../records.ts";
import type { WorkflowSourceAnalysis } from "../analysis.ts";
import { findRefusals } from "./rules.ts";
import { createWorkflowStructureExecution } from "./tree-items.ts";
import type {
  WorkflowStructureEntrypoint,
  WorkflowStructureInspection,
  WorkflowStructureNodeDefinition,
} from "../types.ts";

/** What a folder without a single source tells. */
export function createEmptyStructure(
  workflowName: string,
  workflowDir: string,
): WorkflowStructureInspection {
  return {
    workflow: { name: workflowName, dir: workflowDir, files: [] },
    definitions: { nodes: {}, apiCalls: [], variables: {}, registry: {} },
    execution: { kind: "sequence", children: [] },
    diagnostics: {
      warnings: [],
      violations: [
        {
          type: "invalid_executor_project_type",
          name: "projectType",
          message: createProjectTypeRuleMessage(
            'Workflow must define an executor with projectType: "workflow" or projectType: "conversation".',
          ),
          locations: [],
        },
      ],
    },
  };
}

export function createWorkflowStructureInspection(options: {
  workflowName: string;
  workflowDir: string;
  files: string[];
  analysis: WorkflowSourceAnalysis;
}): WorkflowStructureInspection {
  const { workflowName, workflowDir, files, analysis } = options;
  const { executorProjectType: projectType, structureTrees } = analysis;
  // When two nodes carry the same id, the later one replaces the earlier here. The rules still see
  // both names, because they read the analysis and not this map.
  const nodesById = new Map(analysis.structureNodes.map((node) => [node.id, node]));
  // Any other project type, a missing one included, takes the second shape below.
  const isWorkflow = projectType === "workflow";

  // Entrypoints of a workflow project bring their own registries, so the shared record stays empty
  // there. An empty importedNames leaves its key out altogether, as spreading false adds nothing.
  const common = {
    projectType,
    workflow: { name: workflowName, dir: workflowDir, files },
    definitions: {
      nodes: toRecord(nodesById),
      apiCalls: analysis.structureApiCalls,
      variables: toRecord(readVariables(analysis, nodesById)),
      registry: toRecord(
        (isWorkflow ? [] : (analysis.executorRegistry ?? [])).map((item) => [item.name, item]),
      ),
      ...(analysis.importedNames.size > 0 && { importedNames: toRecord(analysis.importedNames) }),
    },
    diagnostics: {
      warnings: analysis.structureWarnings,
      violations: findRefusals(analysis, options),
    },
  };
  return isWorkflow
    ? {
        ...common,
        defaultEntrypoint: analysis.executorDefaultEntrypoint,
        entrypoints: createEntrypoints(analysis, nodesById),
      }
    : {
        ...common,
        execution: createWorkflowStructureExecution(structureTrees, nodesById),
        params: analysis.executorParams,
        paramResolver: analysis.executorParamResolver,
        tools: analysis.executorTools,
        conversation: analysis.executorConversation,
        tokenUsage: analysis.executorTokenUsage,
        registry: analysis.executorRegistry,
      };
}

function createEntrypoints(
  { executorEntrypoints = [], structureTrees }: WorkflowSourceAnalysis,
  nodesById: ReadonlyMap<string, WorkflowStructureNodeDefinition>,
): WorkflowStructureEntrypoint[] {
  return executorEntrypoints.map((entrypoint) => {
    const { id, title, description, workflowKey, workflowName, workflowRef } = entrypoint;
    // An entrypoint whose workflow was not resolved gets no trees. Without the check for undefined
    // it would take every tree that has no key either.
    const trees = structureTrees.filter(
      (tree) => workflowKey !== undefined && tree.workflowKey === workflowKey,
    );
    // The name falls back from the resolved workflow to the reference as written, then to the id,
    // so an unresolved entrypoint still has a name to show.
    return {
      id,
      title,
      description,
      workflowName: workflowName ?? workflowRef ?? id,
      execution: createWorkflowStructureExecution(trees, nodesById),
      params: entrypoint.params,
      paramResolver: entrypoint.paramResolver,
      tools: entrypoint.tools,
      tokenUsage: entrypoint.tokenUsage,
      registry: entrypoint.registry,
    };
  });
}

/** Top-level constants, without those that the structure tells elsewhere. */
function* readVariables(
  { structureVariables }: WorkflowSourceAnalysis,
  nodesById: ReadonlyMap<string, unknown>,
) {
  // A constant named like a node id is told among the nodes already. When several files have a
  // constant of the same name, toRecord keeps the value that comes last.
  for (const { name, location, value } of structureVariables) {
    if (nodesById.has(name) || name === "workflow" || name === "executor") continue;
    yield [name, { location, value }] as [
      string,
      { location: typeof location; value: typeof value },
    ];
  }
}
