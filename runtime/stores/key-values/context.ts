/*
 * Turns a key-value store into namespaces whose callers pass only a key. Each operation completes
 * the key with the scope and names of its namespace, has the result checked and trimmed, and then
 * calls the store; writes also carry the source. A context is the global namespace with the
 * workflow and conversation namespaces attached. Without a store, a context of the same shape
 * rejects its operations.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import { assertKVValue, normalizeWorkflowKVStoreInput } from "./identity.ts";
import type {
  WorkflowKVContext,
  WorkflowKVNamespace,
  WorkflowKVNamespaceInput,
  WorkflowKVStore,
  WorkflowKVWriteSource,
} from "./types.ts";

export interface WorkflowKVContextOptions {
  store: WorkflowKVStore;
  workflowName: string;
  /** Without it the conversation namespace fails on each use. */
  conversationId?: string;
  source?: WorkflowKVWriteSource;
}

/** Names are checked by each operation, not here: a namespace that is never used may be incomplete. */
export function createWorkflowKVNamespace(
  store: WorkflowKVStore,
  namespace: WorkflowKVNamespaceInput,
  source?: WorkflowKVWriteSource,
): WorkflowKVNamespace {
  // Called only inside async methods, so a bad name or key rejects the promise instead of throwing
  // at the caller.
  const identify = (key: string) => normalizeWorkflowKVStoreInput({ ...namespace, key });

  const members: WorkflowKVNamespace = {
    async getValue(key) {
      return store.getValue(identify(key));
    },
    async setValue(key, value) {
      assertKVValue(value);
      await store.setValue({ ...identify(key), value, source });
    },
    async updateValue(key, updater) {
      const input = identify(key);
      // A store with its own updateValue gets the updater itself, and reading, checking and
      // writing are then its concern.
      if (store.updateValue) return store.updateValue({ ...input, source }, updater);
      // The updater must be synchronous: a promise is refused by the next check, and the old value
      // stays.
      const value = updater(await store.getValue(input));
      assertKVValue(value);
      await store.setValue({ ...input, value, source });
      return value;
    },
  };
  // The optional members exist only where the store has them, so callers can test for them. They
  // pass the namespace as it was given, without the trimming that identify does.
  if (store.withNamespaceLock) {
    members.withLock = async (operation) => store.withNamespaceLock!(namespace, operation);
  }
  if (store.withNamespaceReadLock) {
    members.withReadLock = async (operation) => store.withNamespaceReadLock!(namespace, operation);
  }
  if (store.executeNamespaceMutation) {
    members.executeMutation = async (mutation) =>
      store.executeNamespaceMutation!(namespace, mutation);
  }
  return members;
}

export function createWorkflowKVContext(options: WorkflowKVContextOptions): WorkflowKVContext {
  const { store, workflowName, source } = options;
  // May be undefined in spite of the cast. The conversation namespace then rejects each read or
  // write when identify finds no id, while the other two work.
  const conversationId = options.conversationId as string;
  return {
    ...createWorkflowKVNamespace(store, { scope: "global" }, source),
    workflow: createWorkflowKVNamespace(store, { scope: "workflow", workflowName }, source),
    conversation: createWorkflowKVNamespace(
      store,
      { scope: "conversation", workflowName, conversationId },
      source,
    ),
  };
}

export function createWorkflowPersistentValueContext(
  options: Omit<WorkflowKVContextOptions, "store"> & { store?: WorkflowKVStore },
): WorkflowKVContext {
  const { store } = options;
  return store
    ? createWorkflowKVContext({ ...options, store })
    : createUnavailableWorkflowPersistentValueContext();
}

/** Stands in when no store is configured: every operation, reads included, says what to configure. */
export function createUnavailableWorkflowPersistentValueContext(): WorkflowKVContext {
  // Async, so that callers see a rejection, as with a real store, and not an exception.
  const refuse = async () => {
    throw createUnavailableWorkflowPersistentValueError();
  };
  // One object serves all three scopes, as it holds no state. withReadLock and executeMutation are
  // left out and read as undefined.
  const namespace = { getValue: refuse, setValue: refuse, updateValue: refuse, withLock: refuse };
  return { ...namespace, workflow: namespace, conversation: namespace };
}

export function createUnavailableWorkflowPersistentValueError(): WorkflowError {
  return new WorkflowError({
    type: "input_validation",
    message:
      "Workflow PersistentValue requires a configured local store, server database storage, or an injected persistent value store. Set WORKFLOW_PERSISTENT_VALUE_STORE_DIR for local CLI/App runs, or configure ORVANTA_SERVER_URL and ORVANTA_SERVER_ADMIN_KEY.",
  });
}
