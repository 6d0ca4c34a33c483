/*
 * Describes the one object through which a run's services reach workflow code, as types only. Each
 * named member is optional, so code that uses a store, timer or signal has to cope with its
 * absence.
 */
import type { WorkflowConversationContext } from "../../stores/conversations/types.ts";
import type { WorkflowFileStore } from "../../stores/files/types.ts";
import type { WorkflowKVContext } from "../../stores/key-values/types.ts";
import type { WorkflowProviderRegistry } from "../../stores/models/types.ts";
import type { WorkflowTokenUsageContext } from "../../stores/token-usage/types.ts";
import type { NodeExecutionHooks } from "../control-flow/types.ts";
import type { WorkflowTimerContext } from "../timers/index.ts";
import type { WorkflowToolPermissionContext } from "../tool-permissions/types.ts";
import type { WorkflowUserInputContext } from "../user-input/types.ts";

/** What a workflow's `run` and every node receive beside their input. */
export interface WorkflowContext {
  runId?: string;
  conversationId?: string;
  env?: Record<string, string | undefined>;
  providers?: WorkflowProviderRegistry;
  kv?: WorkflowKVContext;
  persistentValue?: WorkflowKVContext;
  conversation?: WorkflowConversationContext;
  tokenUsage?: WorkflowTokenUsageContext;
  userInput?: WorkflowUserInputContext;
  toolPermissions?: WorkflowToolPermissionContext;
  timers?: WorkflowTimerContext;
  files?: WorkflowFileStore;
  metadata?: Record<string, unknown>;
  /**
   * Long waits should be given this signal; otherwise they go on after the run was aborted or
   * timed out.
   */
  abortSignal?: AbortSignal;
  nodeHooks?: NodeExecutionHooks;
  /**
   * Lets callers add members of their own. A misspelt member name therefore still compiles and
   * reads as `unknown`.
   */
  [member: string]: unknown;
}
