/** The global `workflow` object itself. */
export const RUNTIME_API_DECLARATIONS = `
declare interface WorkflowErrorCause {
  name?: string;
  message: string;
  statusCode?: number;
  url?: string;
  isRetryable?: boolean;
  validation?: { path: string; message: string }[];
  cause?: WorkflowErrorCause;
}

declare interface WorkflowNodeSettings {
  /** Its own in more than case and punctuation: no other node, constant, function or class may have it. */
  name?: string;
  historyLimit?: number;
  metadata?: WorkflowNodeMetadataInput;
}

declare interface WorkflowInputNodeOptions<Input, Output> extends WorkflowNodeSettings {
  parse?: (input: Input, context: WorkflowContext) => Output | Promise<Output>;
}

declare interface WorkflowOutputNodeOptions<Input, Output> extends WorkflowNodeSettings {
  /** Options with a stream belong to the form of their own. */
  stream?: never;
  format?: (input: Input, context: WorkflowContext) => Output | Promise<Output>;
}

declare interface WorkflowOutputStreamNodeOptions<Input, Output> extends WorkflowNodeSettings {
  stream: (
    input: Input,
    context: WorkflowContext,
  ) => AsyncIterable<WorkflowOutputStreamChunk> | Iterable<WorkflowOutputStreamChunk>;
  format: (
    stream: WorkflowOutputStreamAccumulator,
    input: Input,
    context: WorkflowContext,
  ) => Output | Promise<Output>;
}

declare interface WorkflowModelNodeSettings extends WorkflowNodeSettings {
  /** Unless given, the run's own: "createContext" of the entrypoint returns it as "providers.llm". */
  provider?: WorkflowLLMProviderSource;
}

declare interface WorkflowLLMNodeOptions<Input, Output> extends WorkflowModelNodeSettings {
  mapInput(
    input: Input,
    context: WorkflowContext,
  ): WorkflowLLMChatInput | Promise<WorkflowLLMChatInput>;
  mapOutput?: (
    output: WorkflowLLMChatResult,
    input: Input,
    context: WorkflowContext,
  ) => Output | Promise<Output>;
}

/**
 * Where a program names only the type of a node's input, as createOutputNode<number>, the language can't
 * find out what "format" gives: the forms with "any" are for that.
 */
declare interface WorkflowRuntimeApi {
  isCli(): boolean;
  isWeb(): boolean;
  isDesktop(): boolean;
  getRuntimePlatform(): "cli" | "web" | "desktop";
  getRuntimeLocale(): "zh-CN" | "en";
  createInputNode<Input, Output = Input>(
    options?: WorkflowInputNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createInputNode<Input>(options: WorkflowInputNodeOptions<Input, any>): WorkflowNode<Input, any>;
  /** Reads the files handed to the run; "accept" takes types such as "image/*" and ".pdf". */
  createFileInputNode(
    options?: WorkflowNodeSettings & {
      accept?: string[];
      /** Unless false, there may be several. */
      multiple?: boolean;
    },
  ): WorkflowNode<unknown, WorkflowResolvedFile[]>;
  createLLMStreamNode<Input>(
    options: WorkflowModelNodeSettings & {
      mapInput(
        input: Input,
        context: WorkflowContext,
      ): WorkflowLLMChatInput | Promise<WorkflowLLMChatInput>;
    },
  ): WorkflowNode<Input, string>;
  /** Gives the name of one category, or the empty text when none fits. */
  createQuestionClassifierNode<
    const Categories extends readonly { name: string; description: string }[],
  >(
    options: WorkflowModelNodeSettings & {
      categories: Categories;
      userDescription: string;
      system?: string;
      settings?: Record<string, unknown>;
    },
  ): WorkflowNode<string, Categories[number]["name"] | "">;
  createOutputItem(input: WorkflowOutputItemInput): WorkflowOutputItem;
  createOutputPayload(input?: {
    items?: WorkflowOutputItemInput[] | WorkflowOutputItem[];
    errCode?: number;
    errMessage?: string;
    [field: string]: unknown;
  }): WorkflowOutputPayload;
  addOutputItem<Payload extends WorkflowOutputPayload>(
    payload: Payload,
    item: WorkflowOutputItemInput | WorkflowOutputItem,
  ): Payload;
  createOutputItemChunk(chunk: WorkflowOutputItemChunk): WorkflowOutputItemChunk;
  createOutputNode<Input, Output = Input>(
    options?: WorkflowOutputNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createOutputNode<Input>(options: WorkflowOutputNodeOptions<Input, any>): WorkflowNode<Input, any>;
  createOutputNode<Input, Output = any>(
    options: WorkflowOutputStreamNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createDetailsOutputNode<
    Input = WorkflowDetailsOutputInput,
    Output extends WorkflowPayload = WorkflowDetailsOutputPayload,
  >(
    options?: WorkflowDetailsOutputNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createTimerNode(
    options?: WorkflowTimerNodeOptions,
  ): WorkflowNode<WorkflowTimerNodeInput | undefined, WorkflowTimerPayload>;
  endTimer(
    timer: WorkflowTimerPayload | string,
    context: WorkflowContext,
    options?: WorkflowTimerFinishOptions,
  ): Promise<WorkflowTimerRecord>;
  createLLMProviderRef(id: string, fallback?: WorkflowLLMProviderSource): WorkflowLLMProviderRef;
  createLLMProviderFromEnv(): WorkflowLLMProvider;
  defineWorkflow<Input, Output extends WorkflowPayload>(
    definition: WorkflowDefinition<Input, Output>,
  ): WorkflowDefinition<Input, Output>;
  defineEntrypoint<Input, Output extends WorkflowPayload>(
    definition: WorkflowEntrypointDefinition<Input, Output>,
  ): WorkflowEntrypointDefinition<Input, Output>;
  defineExecutor<Input, Output extends WorkflowPayload>(
    definition: WorkflowExecutorDefinition<Input, Output>,
  ): unknown;
  runNode<Input, Output>(
    node: WorkflowNode<Input, Output>,
    input: Input,
    context: WorkflowContext,
  ): Promise<Output>;
  runStreamNode<Input, Output>(
    node: WorkflowNode<Input, Output>,
    input: Input,
    context: WorkflowContext,
  ): Promise<WorkflowStreamNodeResult<Output>>;
  /** The trimmed value of an environment variable, when it has one. */
  getEnv(name: string): string | undefined;
  getLLMProvider(
    context: WorkflowContext,
    nodeName: string,
    provider?: WorkflowLLMProviderSource,
  ): WorkflowLLMProvider;
  WorkflowError: new (options: {
    type: string;
    message: string;
    nodeName?: string;
    metadata?: Record<string, unknown>;
    cause?: unknown;
  }) => Error & {
    /** What kind of failure it is; "user_input_required" pauses the run. */
    type: string;
    nodeName?: string;
    metadata?: Record<string, unknown>;
    /** What was caught before, as it stands in the run's report. */
    safeCause?: WorkflowErrorCause;
  };

  createLLMNode<Input, Output = WorkflowLLMChatResult>(
    options: WorkflowLLMNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createLLMNode<Input>(options: WorkflowLLMNodeOptions<Input, any>): WorkflowNode<Input, any>;
  /** Pauses the run until the user has filled in a form. */
  createUserInputNode<Input = unknown, Output = WorkflowUserInputPayload>(
    options?: WorkflowUserInputNodeOptions<Input, Output>,
  ): WorkflowNode<Input, Output>;
  createUserInputNode<Input>(
    options: WorkflowUserInputNodeOptions<Input, any>,
  ): WorkflowNode<Input, any>;
  createToolApprovalGate(): WorkflowToolApprovalGate;
  runIf<Input, Result>(
    input: Input,
    context: WorkflowContext,
    options: WorkflowRunIfOptions<Input, Result>,
  ): Promise<Result>;
  runFor<Value, Item>(
    input: Value,
    context: WorkflowContext,
    options: WorkflowRunForOptions<Value, Item>,
  ): Promise<Value>;
  runWhile<Value>(
    input: Value,
    context: WorkflowContext,
    options: WorkflowRunWhileOptions<Value>,
  ): Promise<Value>;
  runWorkflow<Input, Output extends WorkflowPayload>(
    workflow: WorkflowDefinition<Input, Output>,
    input: Input,
    context: WorkflowContext,
    options?: RunWorkflowOptions,
  ): Promise<Output>;
  /** Reads the message and the attachments with which the composer starts a run. */
  parseConversationDefaultInputArgs(args: string[]): {
    message: string;
    images: WorkflowFileReference[];
    files: WorkflowFileReference[];
  };
  getServerLLMCredentials(options?: { signal?: AbortSignal }): Promise<ServerLLMCredentialHandle[]>;
  createKnowledgeDocument(
    context: WorkflowContext,
    input: { id?: string; title: string; markdown: string },
  ): Promise<KnowledgeDocument>;
  editKnowledgeDocument(
    context: WorkflowContext,
    input: { id: string; title?: string; markdown?: string },
  ): Promise<KnowledgeDocument>;
  deleteKnowledgeDocument(
    context: WorkflowContext,
    documentId: string,
  ): Promise<{ id: string; deleted: boolean }>;
  getKnowledgeDocument(
    context: WorkflowContext,
    documentId: string,
  ): Promise<KnowledgeDocument | undefined>;
  listKnowledgeDocuments(context: WorkflowContext): Promise<KnowledgeDocumentSummary[]>;
  readKnowledgeDocumentLines(
    context: WorkflowContext,
    input: { documentId: string; startLine: number; endLine: number },
  ): Promise<KnowledgeDocumentLineRange>;
  searchKnowledgeDocuments(
    context: WorkflowContext,
    input: KnowledgeDocumentSearchInput,
  ): Promise<KnowledgeDocumentSearchResult>;
}

declare const workflow: WorkflowRuntimeApi;
`;
