/*
 * Declares what an executor is made of and what its callbacks receive; these are types alone, so
 * nothing here exists at run time. An executor takes one of two forms: a list of entrypoints,
 * where an entry is an execution definition with an id and a title, or one execution definition
 * with conversation settings. Both forms build on the same execution definition, so workflow,
 * input, parameters and tools are declared alike in either. The resolver of parameters gets the
 * executor context widened by the draft, the input mode and what set it off.
 */
import type { ExecutorProjectType } from "@orvanta/shared/project-types";
import type { WorkflowParamDefinition, WorkflowParamOption } from "@orvanta/shared/workflow-params";
import type { WorkflowNode, WorkflowStreamNode } from "../nodes/types.ts";
import type { WorkflowContext } from "../run/context.ts";
import type {
  WorkflowToolPermissionDefinition,
  WorkflowToolPermissionPolicyMap,
} from "../tool-permissions/types.ts";

export type {
  WorkflowParamControl,
  WorkflowParamDefinition,
  WorkflowParamOption,
  WorkflowParamType,
} from "@orvanta/shared/workflow-params";

export type WorkflowParamValue = string | string[];
export type WorkflowParamValues = Record<string, WorkflowParamValue>;

/** What `createInput` and `createContext` of an executor receive. */
export interface WorkflowExecutorContext {
  workflowName: string;
  workflowDir: string;
  entrypointId?: string;
  entrypointTitle?: string;
  args: string[];
  paramValues: WorkflowParamValues;
  env: Record<string, string | undefined>;
  abortSignal: AbortSignal;
  conversationId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

/**
 * Narrow on `kind` before reading `paramName`: the "param" variant alone carries it.
 */
export type WorkflowParamResolveTrigger =
  { kind: "init" } | { kind: "input" } | { kind: "param"; paramName: string };

export interface WorkflowParamResolverContext extends WorkflowExecutorContext {
  draftText: string;
  inputMode: "form" | "raw";
  trigger: WorkflowParamResolveTrigger;
}

/**
 * Absent and null are different things here: `value` and `resolvedOptions` admit an explicit null
 * besides being left out, while the two flags are either given or absent.
 */
export interface WorkflowParamStatePatch {
  value?: WorkflowParamValue | null;
  visible?: boolean;
  disabled?: boolean;
  resolvedOptions?: WorkflowParamOption[] | null;
  options?: Record<string, { visible?: boolean; disabled?: boolean }>;
}

export interface WorkflowParamResolveResult {
  params?: Record<string, WorkflowParamStatePatch>;
}

/**
 * `Input` defaults to any and `createInput` returns unknown, so the compiler does not check that
 * what `createInput` makes fits what `run` takes.
 */
export interface WorkflowDefinition<Input = any, Output = any> {
  name: string;
  run(input: Input, context: WorkflowContext): Output | Promise<Output>;
}

export interface WorkflowRegistryEntry {
  name: string;
  node: WorkflowNode<any, any> | WorkflowStreamNode<any, any, any>;
  stream?: boolean;
  createInput?(context: WorkflowExecutorContext): unknown;
  metadata?: Record<string, unknown>;
}

export interface WorkflowTokenUsageSetting {
  enabled: boolean;
  display?: boolean;
}

/** Everything that one execution consists of. */
export interface WorkflowExecutionDefinition {
  workflow: WorkflowDefinition;
  createInput(context: WorkflowExecutorContext): unknown;
  params?: WorkflowParamDefinition[];
  resolveParams?(
    context: WorkflowParamResolverContext,
  ): WorkflowParamResolveResult | Promise<WorkflowParamResolveResult>;
  /**
   * May return just some of the context's fields, at once or through a promise.
   */
  createContext?(
    context: WorkflowExecutorContext,
  ): Partial<WorkflowContext> | Promise<Partial<WorkflowContext>>;
  registry?: WorkflowRegistryEntry[];
  tools?: WorkflowToolPermissionDefinition[];
  tokenUsage?: WorkflowTokenUsageSetting;
  requiredProviders?: "llm"[];
}

export interface WorkflowEntrypointDefinition extends WorkflowExecutionDefinition {
  id: string;
  title: string;
  description?: string;
}

export interface WorkflowConversationDefinition {
  defaultInput?: { enabled?: boolean; attachments?: { images?: boolean; files?: boolean } };
  inputQueue?: { enabled?: boolean };
}

export interface WorkflowEntrypointsExecutorDefinition {
  /**
   * Optional in both forms, so its absence says nothing about which form a definition has;
   * `entrypoints` is required in this form and not declared in the other.
   */
  projectType?: Extract<ExecutorProjectType, "workflow">;
  /**
   * A plain string to the compiler, which does not compare it with the ids in `entrypoints`.
   */
  defaultEntrypoint: string;
  entrypoints: WorkflowEntrypointDefinition[];
}

export interface WorkflowConversationExecutorDefinition extends WorkflowExecutionDefinition {
  projectType?: Extract<ExecutorProjectType, "conversation">;
  conversation?: WorkflowConversationDefinition;
}

/** What a project's entry module declares. */
export type WorkflowExecutorDefinition =
  WorkflowEntrypointsExecutorDefinition | WorkflowConversationExecutorDefinition;
