export {
  createRemoteWorkflowPersistentValueStoreFromEnv,
  RemoteWorkflowPersistentValueStore,
} from "./remote-store.ts";
export type * from "./types.ts";
