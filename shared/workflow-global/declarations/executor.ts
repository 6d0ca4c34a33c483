/** What an entry module declares: the executor, its parameters and its tools. */
import { PARAM_CONTROLS } from "../../workflow-params/index.ts";

/**
 * Declarations kept as text, so compiling this module doesn't check them; a mistake shows only
 * where the text is parsed as TypeScript. They use names declared in sibling texts, such as
 * WorkflowPayload and WorkflowContext from context.ts and WorkflowNode from nodes.ts, and resolve
 * only together with those. The union for "control" is built from PARAM_CONTROLS when the module
 * loads: entries a and b would give "a" | "b", while an empty list would leave the member without
 * a type. A backtick, a backslash or a dollar sign before a brace must be escaped here, or the
 * template literal interprets it.
 */
export const EXECUTOR_DECLARATIONS = `
declare interface WorkflowDefinition<Input, Output extends WorkflowPayload> {
  name: string;
  run(input: Input, context: WorkflowContext): Output | Promise<Output>;
}

declare interface WorkflowParamDefinition {
  name: string;
  label?: string;
  flag?: string;
  shortFlag?: string;
  /** "string" unless given. Hand a "file" to a file input node: in the window it is no path. */
  type?: "string" | "number" | "boolean" | "positional" | "file";
  required?: boolean;
  description?: string;
  /** For a parameter with several values: the JSON text of a list. */
  defaultValue?: string;
  /** True makes the value a list of texts. Files may be several unless this is false. */
  multiple?: boolean;
  control?: ${PARAM_CONTROLS.map((control) => JSON.stringify(control)).join(" | ")};
  panel?: "main" | "auxiliary" | "quick";
  resolveOnInput?: boolean;
  options?: { value: string; label?: string; description?: string }[];
  accept?: string[];
  format?: "json";
}

/** A parameter of a run or a question: options and defaults are taken as they are written, and become texts. */
declare interface WorkflowRunParamDefinition extends Omit<
  WorkflowParamDefinition,
  "defaultValue" | "options" | "accept"
> {
  defaultValue?: string | number | boolean | readonly (string | number)[];
  options?: readonly (
    string | number | { value: string | number; label?: string; description?: string }
  )[];
  accept?: readonly string[];
}

declare type WorkflowParamValue = string | string[];
/** A text for each parameter, or a list of texts for one with several values. */
declare type WorkflowParamValues = Record<string, any>;

declare type WorkflowParamResolveTrigger =
  { kind: "init" } | { kind: "input" } | { kind: "param"; paramName: string };

declare interface WorkflowParamStatePatch {
  value?: WorkflowRunParamDefinition["defaultValue"] | null;
  visible?: boolean;
  disabled?: boolean;
  resolvedOptions?: WorkflowRunParamDefinition["options"] | null;
  options?: Record<string, { visible?: boolean; disabled?: boolean }>;
}

declare interface WorkflowParamResolveResult {
  params?: Record<string, WorkflowParamStatePatch>;
}

/** A tool whose use needs the user's permission. */
declare interface WorkflowToolPermissionDefinition {
  name: string;
  label?: string;
  description?: string;
  /** True unless given. */
  enabled?: boolean;
  /** False unless given. */
  autoApprove?: boolean;
}

declare interface WorkflowToolPermissionPolicy {
  enabled?: boolean;
  autoApprove?: boolean;
}

declare type WorkflowToolPermissionPolicyMap = Record<string, WorkflowToolPermissionPolicy>;

declare interface WorkflowToolApprovalInput {
  name: string;
  label?: string;
  description?: string;
  /** Shown to the user. */
  reason?: string;
  arguments?: unknown;
}

declare interface WorkflowToolApprovalResult {
  approved: true;
  requestId?: string;
  values?: Record<string, unknown>;
}

declare interface WorkflowToolPermissionContext {
  definitions: WorkflowToolPermissionDefinition[];
  policies: WorkflowToolPermissionPolicyMap;
  getTool(name: string): WorkflowToolPermissionDefinition | undefined;
  requireToolApproval(input: WorkflowToolApprovalInput): Promise<WorkflowToolApprovalResult>;
}

declare interface WorkflowToolApprovalGate {
  approve(
    input: WorkflowToolApprovalInput,
    context: WorkflowContext,
  ): Promise<WorkflowToolApprovalResult>;
  /** A function that acts only after approval; it takes the context before its own arguments. */
  wrap<Args extends unknown[], Result>(
    name: string,
    fn: (...args: Args) => Result | Promise<Result>,
    options?: {
      label?: string;
      description?: string;
      reason?: string;
      arguments?: (...args: Args) => unknown;
    },
  ): (context: WorkflowContext, ...args: Args) => Promise<Result>;
}

declare interface WorkflowConversationDefinition {
  defaultInput?: { enabled?: boolean; attachments?: { images?: boolean; files?: boolean } };
  inputQueue?: { enabled?: boolean };
}

declare interface WorkflowExecutorContext {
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

declare interface WorkflowParamResolverContext extends WorkflowExecutorContext {
  draftText: string;
  inputMode: "form" | "raw";
  trigger: WorkflowParamResolveTrigger;
}

declare interface WorkflowExecutionDefinition<Input, Output extends WorkflowPayload> {
  workflow: WorkflowDefinition<Input, Output>;
  requiredProviders?: "llm"[];
  tools?: readonly WorkflowToolPermissionDefinition[];
  tokenUsage?: { enabled: boolean; display?: boolean };
  params?: readonly WorkflowRunParamDefinition[];
  createInput(context: WorkflowExecutorContext): Input | Promise<Input>;
  registry?: {
    name: string;
    node: WorkflowNode<unknown, unknown>;
    stream?: boolean;
    createInput?: (context: WorkflowExecutorContext) => unknown;
    metadata?: WorkflowNodeMetadataInput;
  }[];
  resolveParams?(
    context: WorkflowParamResolverContext,
  ): WorkflowParamResolveResult | Promise<WorkflowParamResolveResult>;
  createContext?(
    context: WorkflowExecutorContext,
  ): Partial<WorkflowContext> | Promise<Partial<WorkflowContext>>;
}

declare interface WorkflowEntrypointDefinition<
  Input,
  Output extends WorkflowPayload,
> extends WorkflowExecutionDefinition<Input, Output> {
  id: string;
  title: string;
  description?: string;
}

declare type WorkflowExecutorDefinition<Input, Output extends WorkflowPayload> =
  | {
      projectType: "workflow";
      defaultEntrypoint: string;
      entrypoints: WorkflowEntrypointDefinition<unknown, WorkflowPayload>[];
      conversation?: never;
    }
  | (WorkflowExecutionDefinition<Input, Output> & {
      projectType: "conversation";
      conversation?: WorkflowConversationDefinition;
      defaultEntrypoint?: never;
      entrypoints?: never;
    });
`;
