import { createUnavailableWorkflowPersistentValueError } from "../key-values/index.ts";
import type { WorkflowKVStore } from "../key-values/types.ts";
import type { RemoteWorkflowPersistentValueStore } from "./remote-store.ts";

export type * from "./types.ts";

/**
 * The values that the server keeps for a run. Most runs never ask for one, so the server is looked up,
 * and its client loaded, with the first operation; without a server each one says what to configure.
 */
export function createServerPersistentValueStore(
  env?: Record<string, string | undefined>,
): WorkflowKVStore {
  let store: Promise<RemoteWorkflowPersistentValueStore> | undefined;
  const open = () => (store ??= openRemoteStore(env));
  return {
    getValue: async (input) => (await open()).getValue(input),
    setValue: async (input) => (await open()).setValue(input),
    updateValue: async (input, updater) => (await open()).updateValue(input, updater),
    executeNamespaceMutation: async (namespace, mutation) =>
      (await open()).executeNamespaceMutation(namespace, mutation),
  };
}

async function openRemoteStore(env: Record<string, string | undefined> | undefined) {
  const { createRemoteWorkflowPersistentValueStoreFromEnv } = await import("./remote-store.ts");
  const store = createRemoteWorkflowPersistentValueStoreFromEnv(env);
  if (!store) throw createUnavailableWorkflowPersistentValueError();
  return store;
}
