import { readTrimmedString } from "@orvanta/shared/json";
import { lateModules } from "../base/late-modules/index.ts";
import { combineNodeExecutionHooks } from "../core/events/index.ts";
import { isConversationProjectType } from "../core/executor/index.ts";
import type { WorkflowContext, WorkflowRuntime } from "../core/run/index.ts";
import { createWorkflowToolPermissionContext } from "../core/tool-permissions/index.ts";
import {
  createDisabledWorkflowConversationContext,
  createWorkflowConversationContext,
} from "../stores/conversations/index.ts";
import type { WorkflowFileStore } from "../stores/files/types.ts";
import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  createWorkflowPersistentValueContext,
  resolveDefaultLocalKVRoot,
  type WorkflowKVContext,
  type WorkflowKVStore,
} from "../stores/key-values/index.ts";
import type { WorkflowProviderRegistry } from "../stores/models/types.ts";
import { createWorkflowTokenUsageContext } from "../stores/token-usage/index.ts";
import { resolveExecutorConversationId } from "./conversation-id.ts";
import type { LoadedWorkflowExecution } from "./load-execution.ts";
import type { WorkflowRunOptions } from "./options.ts";
import { createExecutorUserInputContext } from "./user-input-context.ts";

/** Joins everything that a run offers to its workflow into one context. */
export function createRunContext(
  runtime: WorkflowRuntime,
  { definition, execution, entrypointId, entrypointTitle }: LoadedWorkflowExecution,
  options: WorkflowRunOptions,
  input: unknown,
  /** What the execution's own `createContext` gave. */
  members: Partial<WorkflowContext>,
): WorkflowContext {
  const { runId, workflowName } = runtime;
  const isConversation = isConversationProjectType(definition.projectType);
  const conversationId = isConversation
    ? resolveExecutorConversationId(options.conversationId, input)
    : undefined;
  const source = { workflowName, runId, conversationId };

  const kv = createWorkflowKVContext({
    store: options.kvStore ?? openKVStore(options.kvStoreDir),
    workflowName,
    conversationId,
    source,
  });
  const conversation = isConversation
    ? createWorkflowConversationContext({
        workflowName,
        conversationId,
        runId,
        kv,
        onTitleChange: (change) => runtime.emitConversationTitleUpdated(change),
      })
    : createDisabledWorkflowConversationContext();
  const userInput = options.userInput && createExecutorUserInputContext(options.userInput, runtime);

  const { env = process.env } = options;
  let files: WorkflowFileStore | undefined;
  let persistentValue: WorkflowKVContext | undefined;
  return {
    runId,
    conversationId,
    env,
    ...members,
    providers: mergeProviders(members.providers, options.providers),
    kv,
    // Most runs keep no such value, and then need not look for the place.
    get persistentValue() {
      return (persistentValue ??= createWorkflowPersistentValueContext({
        store: options.persistentValueStore ?? openPersistentValueStore(options),
        workflowName: readTrimmedString(options.persistentValueWorkflowName) ?? workflowName,
        conversationId,
        source,
      }));
    },
    conversation,
    tokenUsage: createWorkflowTokenUsageContext({
      definition: execution.tokenUsage,
      kv,
      workflowName,
      runId,
      conversationId,
      earlierUsage: options.earlierTokenUsage,
      onUpdate: (usage) =>
        runtime.emitTokenUsageUpdated({
          conversationId,
          usage,
          updatedAt: usage.updatedAt ?? new Date().toISOString(),
        }),
    }),
    userInput,
    toolPermissions: createWorkflowToolPermissionContext({
      definitions: execution.tools,
      policies: options.toolPermissionPolicies,
      userInput,
      workflowName,
      runId,
    }),
    timers: runtime.timers,
    // Most runs touch no file, and then need not load what handles them.
    get files() {
      return (files ??= lateModules.files().createExecutorFileStore({
        env,
        workflowName,
        conversationId,
        fileStore: options.fileStore,
        fileStoreDir: options.fileStoreDir,
        fileCreateStoreDir: options.fileCreateStoreDir,
      }));
    },
    metadata: {
      workflow: workflowName,
      runId,
      conversationId,
      ...members.metadata,
      ...(entrypointId !== undefined && { entrypointId, entrypointTitle }),
    },
    abortSignal: runtime.abortSignal,
    nodeHooks: combineNodeExecutionHooks(runtime.runtimeNodeHooks, members.nodeHooks),
  };
}

function openKVStore(rootDir = resolveDefaultLocalKVRoot()): WorkflowKVStore {
  return createLocalWorkflowKVStore({ rootDir });
}

function openPersistentValueStore({
  persistentValueStoreDir: rootDir,
  env,
}: WorkflowRunOptions): WorkflowKVStore | undefined {
  return rootDir?.trim()
    ? createLocalWorkflowKVStore({ rootDir })
    : lateModules.remoteValues().createRemoteWorkflowPersistentValueStoreFromEnv(env);
}

/** The caller's choices win over those of the project. */
function mergeProviders(
  own: WorkflowProviderRegistry = {},
  given: WorkflowProviderRegistry = {},
): WorkflowProviderRegistry {
  return {
    ...own,
    ...given,
    llmProviders: { ...own.llmProviders, ...given.llmProviders },
    llmProviderBindings: { ...own.llmProviderBindings, ...given.llmProviderBindings },
  };
}
