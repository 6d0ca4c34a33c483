import type { ExecutorProjectType, WorkflowProjectType } from "@orvanta/shared/project-types";
import type { WorkflowSchedulePreset } from "@orvanta/shared/schedules";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type {
  WorkflowConversationDefinition,
  WorkflowTokenUsageSetting,
} from "../core/executor/types.ts";
import type { WorkflowDefinedNode } from "../core/report/types.ts";
import type { WorkflowToolPermissionDefinition } from "../core/tool-permissions/types.ts";

export interface WorkflowInspectionOptions {
  /** Files are named relative to this directory. */
  cwd: string;
  workflowName: string;
  workflowDir: string;
}

/** What must be known of the sources before a project runs. */
export interface WorkflowScriptCheck {
  definedNodes: WorkflowDefinedNode[];
  sources: WorkflowCheckedSource[];
  /** Empty when the project may run. */
  violations: WorkflowStructureViolation[];
}

/** A source that calls steps. */
export interface WorkflowCheckedSource {
  /** Of its text: the file may be edited before it is loaded. */
  checksum: string;
  calls: WorkflowStructureCallLocation[];
}

/** Where something stands in a source file. */
export interface WorkflowStructureLocation {
  /** Relative to the directory that the inspection was given. */
  file: string;
  /** Line and column of the first token, from 1; columns count UTF-16 code units. */
  line: number;
  column: number;
}

/** Where a step is called. */
export interface WorkflowStructureCallLocation extends WorkflowStructureLocation {
  /**
   * Tells the call after an edit has moved it: a checksum of its text, and which one it is of how many alike in its
   * file. Older reports don't have it.
   */
  call?: string;
}

export interface WorkflowStructureWarning {
  message: string;
  location: WorkflowStructureLocation;
}

export type WorkflowStructureViolationType =
  | "invalid_executor_project_type"
  | "invalid_workflow_entrypoints"
  | "invalid_executor_param_configuration"
  | "project_type_configuration_conflict"
  | "legacy_workflow_executor_fields"
  | "legacy_conversation_enabled"
  | "duplicate_script_declaration"
  | "duplicate_node_name"
  | "declaration_conflicts_with_node"
  | "workflow_output_type_not_executor_result";

/** A broken rule; a project with one is not run. */
export interface WorkflowStructureViolation {
  type: WorkflowStructureViolationType;
  /** What it is about: a declared name, a node name, an entrypoint id, an executor key. */
  name: string;
  message: string;
  locations: WorkflowStructureLocation[];
}

/** What an expression says without being run. */
export type WorkflowStructureValue =
  | { kind: "literal"; value: string | number | boolean | null }
  | { kind: "array"; value: WorkflowStructureValue[] }
  | { kind: "object"; value: Record<string, WorkflowStructureValue> }
  | { kind: "function"; source: string }
  /** `resolved` is the value of the top-level constant of that name, where one stands before it. */
  | { kind: "variable"; name: string; resolved?: WorkflowStructureValue }
  | { kind: "expression"; source: string };

/** What a run call takes or gives. */
export type WorkflowStructureReference =
  | { kind: "node"; nodeId: string; standardName?: string; callOrder: number }
  | { kind: "node-output"; callOrder: number; nodeId: string; variable: string }
  | { kind: "workflow-input"; name: string }
  | { kind: "variable"; name: string }
  | { kind: "value"; value: WorkflowStructureValue }
  | { kind: "expression"; source: string }
  | { kind: "workflow-output" };

export interface WorkflowStructureArgument<Value> {
  position: number;
  source: string;
  value: Value;
}

/** An argument of a run call: the node and its input are references, options are values. */
export type WorkflowStructureCallArgument = WorkflowStructureArgument<
  WorkflowStructureReference | WorkflowStructureValue
>;

export interface WorkflowStructureNodeDefinition {
  /** The constant that holds the node, else its standard name and number. */
  id: string;
  order: number;
  standardName: string;
  configuredName?: string;
  factory: string;
  location: WorkflowStructureLocation;
  options: WorkflowStructureValue;
}

/** A call of a member of the global `workflow` object. */
export interface WorkflowStructureApiCall {
  order: number;
  method: string;
  location: WorkflowStructureCallLocation;
  arguments: WorkflowStructureArgument<WorkflowStructureValue>[];
  output?: WorkflowStructureReference;
}

export interface WorkflowStructureVariable {
  location: WorkflowStructureLocation;
  value: WorkflowStructureValue;
}

export interface WorkflowStructureRegistryItem {
  name: string;
  standardName?: string;
  metadata: { type: string; title: string; version: string };
}

export interface WorkflowStructureParamResolver {
  enabled: true;
}

export type WorkflowStructureRunCallee =
  "runNode" | "runStreamNode" | "runWorkflow" | "runIf" | "runFor" | "runWhile";

export interface WorkflowStructureSequence {
  kind: "sequence";
  location?: WorkflowStructureLocation;
  children: WorkflowStructureTreeItem[];
}

export interface WorkflowStructureNodeItem {
  kind: "node";
  order: number;
  /** "call_" and `callOrder`. */
  callId: string;
  callOrder: number;
  callee: WorkflowStructureRunCallee;
  nodeId: string;
  standardName?: string;
  location: WorkflowStructureCallLocation;
  arguments: WorkflowStructureCallArgument[];
  input: WorkflowStructureReference;
  output: WorkflowStructureReference;
}

interface BranchItem<Source extends string, Branch> {
  kind: "branch";
  source: Source;
  order: number;
  branchId: string;
  condition?: string;
  location: WorkflowStructureLocation;
  branches: Branch[];
}

export interface WorkflowStructureIfBranch {
  kind: "if" | "else-if" | "else";
  condition?: string;
  location: WorkflowStructureLocation;
  children: WorkflowStructureTreeItem[];
}

export interface WorkflowStructureRunIfBranch extends WorkflowStructureIfBranch {
  label?: string;
  description?: string;
}

export interface WorkflowStructureCaseBranch {
  kind: "case";
  value: string;
  label: string;
  description: string;
  condition?: string;
  location: WorkflowStructureLocation;
  children: [];
}

export type WorkflowStructureBranchItem =
  | BranchItem<"if", WorkflowStructureIfBranch>
  | (BranchItem<"run-if", WorkflowStructureRunIfBranch> & { decision: WorkflowStructureNodeItem })
  | (BranchItem<"question-classifier", WorkflowStructureCaseBranch> & {
      decision: WorkflowStructureNodeItem;
    });

export interface WorkflowStructureLoopItem {
  kind: "loop";
  source: "run-for" | "run-while";
  order: number;
  loopId: string;
  label?: string;
  condition?: string;
  items?: string;
  maxIterations?: number;
  decision: WorkflowStructureNodeItem;
  location: WorkflowStructureLocation;
  children: WorkflowStructureTreeItem[];
}

export type WorkflowStructureTreeItem =
  | WorkflowStructureSequence
  | WorkflowStructureNodeItem
  | WorkflowStructureBranchItem
  | WorkflowStructureLoopItem;

/** What an execution declares besides its workflow, read from its source. */
export interface WorkflowStructureSettings {
  params?: WorkflowParamDefinition[];
  paramResolver?: WorkflowStructureParamResolver;
  tools?: WorkflowToolPermissionDefinition[];
  tokenUsage?: WorkflowTokenUsageSetting;
  registry?: WorkflowStructureRegistryItem[];
}

export interface WorkflowStructureEntrypoint extends WorkflowStructureSettings {
  id: string;
  title: string;
  description?: string;
  workflowName: string;
  execution: WorkflowStructureSequence;
}

/** Everything that the sources of a project tell without being run. */
export interface WorkflowStructureInspection extends WorkflowStructureSettings {
  projectType?: ExecutorProjectType;
  workflow: { name: string; dir: string; files: string[] };
  definitions: {
    nodes: Record<string, WorkflowStructureNodeDefinition>;
    apiCalls: WorkflowStructureApiCall[];
    variables: Record<string, WorkflowStructureVariable>;
    registry: Record<string, WorkflowStructureRegistryItem>;
    /** What constants are called in their own files, by the other names under which files import them. */
    importedNames?: Record<string, string>;
  };
  diagnostics: {
    warnings: WorkflowStructureWarning[];
    violations: WorkflowStructureViolation[];
  };
  /** A workflow project has entrypoints; every other one has a single execution with its settings. */
  defaultEntrypoint?: string;
  entrypoints?: WorkflowStructureEntrypoint[];
  execution?: WorkflowStructureSequence;
  conversation?: WorkflowConversationDefinition;
}

/** The structure of a whole project, with what its `package.json` adds. */
export interface WorkflowProjectStructure extends Omit<WorkflowStructureInspection, "projectType"> {
  projectType: WorkflowProjectType;
  schedulePresets?: WorkflowSchedulePreset[];
}

export interface WorkflowProjectTypeSource {
  fileName: string;
  sourceText: string;
}

export interface WorkflowProjectTypeViolation {
  type: WorkflowStructureViolationType;
  message: string;
  fileName: string;
}

export interface WorkflowProjectTypeInspection {
  /** Only when the sources agree on one. */
  projectType?: ExecutorProjectType;
  violations: WorkflowProjectTypeViolation[];
}
