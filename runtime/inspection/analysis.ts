import type { ExecutorProjectType } from "@orvanta/shared/project-types";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type {
  WorkflowConversationDefinition,
  WorkflowTokenUsageSetting,
} from "../core/executor/types.ts";
import type { WorkflowDefinedNode } from "../core/report/types.ts";
import type { WorkflowToolPermissionDefinition } from "../core/tool-permissions/types.ts";
import type {
  WorkflowStructureApiCall,
  WorkflowStructureCallArgument,
  WorkflowStructureCallLocation,
  WorkflowStructureLocation,
  WorkflowStructureNodeDefinition,
  WorkflowStructureParamResolver,
  WorkflowStructureReference,
  WorkflowStructureRegistryItem,
  WorkflowStructureRunCallee,
  WorkflowStructureSettings,
  WorkflowStructureVariable,
  WorkflowStructureViolation,
  WorkflowStructureWarning,
} from "./types.ts";

export interface ScriptDeclaration {
  name: string;
  /** The form in which names are compared. */
  normalizedName: string;
  /** Equal only for declarations of one scope. */
  scopeKey: string;
  canConflictWithNode: boolean;
  location: WorkflowStructureLocation;
}

export interface ScriptNodeName {
  name: string;
  normalizedName: string;
  location: WorkflowStructureLocation;
}

export interface WorkflowOutputType {
  name: string;
  extendsWorkflowExecutorResult: boolean;
  location: WorkflowStructureLocation;
}

export interface WorkflowSourceEntrypoint extends WorkflowStructureSettings {
  id: string;
  title: string;
  description?: string;
  /** The identifier that the entrypoint names as its workflow; one that is made on the spot has none. */
  workflowRef?: string;
  /** The definition that it stands for, once the imports of all modules are followed. */
  workflowKey?: string;
  workflowName?: string;
  location: WorkflowStructureLocation;
}

interface RunCallUse {
  location: WorkflowStructureCallLocation;
  arguments: WorkflowStructureCallArgument[];
  input: WorkflowStructureReference;
  output: WorkflowStructureReference;
}

/** A call that runs a node, a workflow, a branch or a loop. */
export interface WorkflowStructureCall extends RunCallUse {
  order: number;
  callee: WorkflowStructureRunCallee;
  nodeRef: string;
  standardName?: string;
}

/** In a tree, `order` numbers the tree's items and `callOrder` the run calls of the source. */
interface SourceCallItem extends Omit<WorkflowStructureCall, "order"> {
  kind: "call";
  order: number;
  callOrder: number;
}

export interface SourceIfBranch {
  kind: "if" | "else-if" | "else";
  condition?: string;
  location: WorkflowStructureLocation;
  children: WorkflowSourceTreeItem[];
}

export interface SourceIfItem {
  kind: "if";
  order: number;
  condition: string;
  location: WorkflowStructureLocation;
  branches: SourceIfBranch[];
}

export interface SourceRunIfBranch extends SourceIfBranch {
  label?: string;
  description?: string;
}

interface ControlFlowItem extends RunCallUse {
  order: number;
  callOrder: number;
  callId: string;
  label?: string;
}

export interface SourceRunIfItem extends ControlFlowItem {
  kind: "run-if";
  branches: SourceRunIfBranch[];
}

export interface SourceLoopItem extends ControlFlowItem {
  kind: "loop";
  source: "run-for" | "run-while";
  condition?: string;
  items?: string;
  maxIterations?: number;
  children: WorkflowSourceTreeItem[];
}

export type WorkflowSourceTreeItem =
  SourceCallItem | SourceIfItem | SourceRunIfItem | SourceLoopItem;

/** What the `run` method of one workflow definition does. */
export interface WorkflowStructureRunTree {
  kind: "workflow-run";
  workflowRef?: string;
  workflowKey?: string;
  location: WorkflowStructureLocation;
  children: WorkflowSourceTreeItem[];
}

/** What one source file tells, and in the same form what all files of a project tell together. */
export interface WorkflowSourceAnalysis {
  declarations: ScriptDeclaration[];
  nodeNames: ScriptNodeName[];
  definedNodes: WorkflowDefinedNode[];
  workflowOutputTypes: WorkflowOutputType[];
  structureNodes: WorkflowStructureNodeDefinition[];
  structureCalls: WorkflowStructureCall[];
  structureApiCalls: WorkflowStructureApiCall[];
  structureTrees: WorkflowStructureRunTree[];
  structureVariables: (WorkflowStructureVariable & { name: string })[];
  structureWarnings: WorkflowStructureWarning[];
  executorDefinitionCount: number;
  executorProjectType?: ExecutorProjectType;
  executorConfigurationViolations: WorkflowStructureViolation[];
  executorParams?: WorkflowParamDefinition[];
  executorParamResolver?: WorkflowStructureParamResolver;
  executorTools?: WorkflowToolPermissionDefinition[];
  executorConversation?: WorkflowConversationDefinition;
  executorTokenUsage?: WorkflowTokenUsageSetting;
  executorRegistry?: WorkflowStructureRegistryItem[];
  executorDefaultEntrypoint?: string;
  executorEntrypoints?: WorkflowSourceEntrypoint[];
  /** Workflow names by definition key. */
  workflowDefinitions: Map<string, string>;
  /** Of what files import under another name, by that name. */
  importedNames: Map<string, string>;
}

type ModuleExport = { localName: string } | { importedName: string; moduleSpecifier: string };

/** What a module imports and exports. */
export interface WorkflowModuleBindings {
  /** Every module that it names, wherever it loads it. */
  moduleSpecifiers: string[];
  imports: Map<string, { importedName: string; moduleSpecifier: string }>;
  exports: Map<string, ModuleExport>;
  exportAllModuleSpecifiers: string[];
}

/** One analysed file. It holds no syntax tree, so it can outlive the parser. */
export interface AnalyzedModule {
  /** Absolute. */
  filePath: string;
  analysis: WorkflowSourceAnalysis;
  bindings: WorkflowModuleBindings;
  /** Where the file's first token stands. */
  start: WorkflowStructureLocation;
}

export function createEmptyAnalysis(): WorkflowSourceAnalysis {
  return {
    declarations: [],
    nodeNames: [],
    definedNodes: [],
    workflowOutputTypes: [],
    structureNodes: [],
    structureCalls: [],
    structureApiCalls: [],
    structureTrees: [],
    structureVariables: [],
    structureWarnings: [],
    executorDefinitionCount: 0,
    executorConfigurationViolations: [],
    workflowDefinitions: new Map(),
    importedNames: new Map(),
  };
}

/** A workflow definition is known by its file and the name that it is bound to there. */
export function createWorkflowDefinitionKey(filePath: string, localName: string): string {
  return `${filePath}\0${localName}`;
}
