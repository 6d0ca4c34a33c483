/** What every workflow returns, and the context that every workflow and node receives. */
export const CONTEXT_DECLARATIONS = `
/** What every workflow returns; errCode 0 means success. */
declare interface WorkflowPayload {
  errCode: number;
  errMessage: string;
}

declare interface WorkflowExecutorResult<Output extends WorkflowPayload = WorkflowPayload> {
  ok: boolean;
  data?: Output;
  error?: unknown;
}

declare interface WorkflowContext {
  runId?: string;
  conversationId?: string;
  env: Record<string, string | undefined>;
  /** Values of this device, shared by all workflows, by this workflow's runs or by a conversation's. */
  kv: WorkflowKVContext;
  /** Values that the project keeps, also on the server. */
  persistentValue: WorkflowKVContext;
  /** Only conversation projects have one. */
  conversation: WorkflowConversationContext;
  tokenUsage: WorkflowTokenUsageContext;
  toolPermissions: WorkflowToolPermissionContext;
  timers: WorkflowTimerContext;
  files: WorkflowFileStore;
  providers?: WorkflowProviderRegistry;
  /** The names and ids of the run: workflow, runId, conversationId, entrypointId, entrypointTitle. */
  metadata: Record<string, unknown>;
  abortSignal: AbortSignal;
}

declare interface WorkflowKVNamespace {
  /** Undefined as long as nobody has set the value. */
  getValue(key: string): Promise<any>;
  getValue<Value>(key: string): Promise<Value | undefined>;
  /** Sets and maps are stored as lists, from which new Set(…) and new Map(…) make them again. */
  setValue(key: string, value: unknown): Promise<void>;
  /** Replaces the value in one step; the updater is not awaited. */
  updateValue<Value>(key: string, updater: (current: any) => Value): Promise<Value>;
}

declare interface WorkflowKVContext extends WorkflowKVNamespace {
  workflow: WorkflowKVNamespace;
  conversation: WorkflowKVNamespace;
}

declare type WorkflowConversationRole = "user" | "assistant" | "system" | "tool";

declare interface WorkflowConversationMessage {
  id: string;
  role: WorkflowConversationRole;
  content: string;
  createdAt: string;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowConversationState {
  conversationId: string;
  workflowName: string;
  title?: string;
  createdAt: string;
  updatedAt: string;
  messages: WorkflowConversationMessage[];
  values: Record<string, unknown>;
}

declare interface WorkflowConversationContext {
  enabled: boolean;
  conversationId?: string;
  getValue(): Promise<WorkflowConversationState>;
  setValue(key: string, value: unknown): Promise<WorkflowConversationState>;
  setTitle(title: string | undefined): Promise<WorkflowConversationState | undefined>;
  appendMessage(message: {
    role: WorkflowConversationRole;
    content: string;
    metadata?: Record<string, unknown>;
  }): Promise<WorkflowConversationState>;
}

declare interface WorkflowTokenUsageReportInput {
  inputTokens?: number;
  outputTokens?: number;
  totalTokens?: number;
  reasoningTokens?: number;
  cachedInputTokens?: number;
  cacheCreationTokens?: number;
  nodeName?: string;
  providerName?: string;
  modelId?: string;
  metadata?: Record<string, unknown>;
}

declare interface WorkflowTokenUsageContext {
  enabled: boolean;
  display: boolean;
  report(input: WorkflowTokenUsageReportInput): Promise<unknown | undefined>;
  /** What the run has used so far. */
  getRunUsage(): {
    inputTokens: number;
    outputTokens: number;
    totalTokens: number;
    reasoningTokens: number;
    cachedInputTokens: number;
    cacheCreationTokens: number;
    calls: number;
    updatedAt?: string;
  };
}

declare interface WorkflowFileReference {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  kind: "image" | "file";
  storage: "local" | "server" | "path" | "url";
  workflowId?: string;
  conversationId?: string;
  createdAt: string;
  url?: string;
  path?: string;
}

declare interface WorkflowResolvedFile extends WorkflowFileReference {
  readBuffer(): Promise<Buffer>;
  readBase64(): Promise<string>;
  readDataUrl(): Promise<string>;
  /** Only for images. */
  toLLMImagePart(): Promise<{ type: "image"; image: string; mediaType: string }>;
  toJSON(): WorkflowFileReference;
}

declare interface WorkflowFileStore {
  resolveFile(reference: WorkflowFileReference): Promise<WorkflowResolvedFile>;
  /** Needs a server; without one, write to a path. */
  createFile(input: {
    buffer: Uint8Array | string | ArrayBuffer | ArrayBufferView;
    name: string;
    mimeType?: string;
    kind?: "image" | "file";
    conversationId?: string;
  }): Promise<WorkflowFileReference>;
}
`;
