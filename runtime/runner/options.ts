import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { NodeExecutionHooks } from "../core/control-flow/types.ts";
import type { WorkflowRuntimeEventSink } from "../core/events/index.ts";
import type { WorkflowDefinedNode } from "../core/report/index.ts";
import type { WorkflowRuntimeLayer } from "../core/run/index.ts";
import type { WorkflowToolPermissionPolicyMap } from "../core/tool-permissions/types.ts";
import type { WorkflowUserInputContext } from "../core/user-input/types.ts";
import type { WorkflowFileStore } from "../stores/files/types.ts";
import type { WorkflowKVStore } from "../stores/key-values/types.ts";
import type { WorkflowProviderRegistry } from "../stores/models/types.ts";

/** What a caller may choose for one run. */
export interface WorkflowRunOptions {
  args?: string[];
  /** Default: the process environment itself. */
  env?: Record<string, string | undefined>;
  entrypointId?: string;
  conversationId?: string;
  runId?: string;
  abortSignal?: AbortSignal;
  /** Fails the run at once when it rejects, whatever the workflow is doing. */
  breakdown?: Promise<never>;
  timeoutMs?: number;
  maxNodeExecutions?: number;
  layers?: WorkflowRuntimeLayer[];
  nodeHooks?: NodeExecutionHooks;
  onRuntimeEvent?: WorkflowRuntimeEventSink;
  /** Told the nodes that the scripts define, before any of the project's code runs. */
  onDefinedNodes?(found: {
    workflowName: string;
    workflowDir: string;
    nodes: WorkflowDefinedNode[];
  }): unknown;
  /** Told the arguments that neither a parameter nor the program itself has taken. */
  onUnusedArguments?(unused: string[], params: WorkflowParamDefinition[]): unknown;
  /** Told when the first step begins that nobody has waited for: the run has succeeded before, and leaves it out. */
  onLateStep?(): void;
  /** Without it a question fails the run. */
  userInput?: WorkflowUserInputContext;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
  /** The run's total when it asked its question, as its report told it. */
  earlierTokenUsage?: unknown;
  providers?: WorkflowProviderRegistry;
  kvStore?: WorkflowKVStore;
  kvStoreDir?: string;
  persistentValueStore?: WorkflowKVStore;
  persistentValueStoreDir?: string;
  persistentValueWorkflowName?: string;
  fileStore?: WorkflowFileStore;
  fileStoreDir?: string;
  fileCreateStoreDir?: string;
}
