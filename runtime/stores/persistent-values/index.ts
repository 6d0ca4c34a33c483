import { lateModules } from "../../base/late-modules/index.ts";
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
  let store: RemoteWorkflowPersistentValueStore | undefined;
  const find = () =>
    (store ??= lateModules.remoteValues().createRemoteWorkflowPersistentValueStoreFromEnv(env));

  function open(): RemoteWorkflowPersistentValueStore {
    const found = find();
    if (!found) throw createUnavailableWorkflowPersistentValueError();
    return found;
  }
  return {
    getValue: async (input) => open().getValue(input),
    setValue: async (input) => open().setValue(input),
    updateValue: async (input, updater) => open().updateValue(input, updater),
    executeNamespaceMutation: async (namespace, mutation) =>
      open().executeNamespaceMutation(namespace, mutation),
    /** The server itself takes no locks. */
    get withNamespaceLock() {
      return find()
        ? undefined
        : async () => Promise.reject(createUnavailableWorkflowPersistentValueError());
    },
  };
}
