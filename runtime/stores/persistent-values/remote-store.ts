/** Keeps persistent values in the Orvanta Server's database. */
import { readOrvantaCliAuthConfigSync } from "@orvanta/shared/auth-config";
import { isRecord, type JsonValue } from "@orvanta/shared/json";
import {
  assertKVValue,
  normalizeWorkflowKVNamespaceLockInput,
  normalizeWorkflowKVStoreInput,
} from "../key-values/index.ts";
import type {
  WorkflowKVMutation,
  WorkflowKVNamespaceInput,
  WorkflowKVStore,
  WorkflowKVStoreInput,
  WorkflowKVUpdater,
  WorkflowKVWriteSource,
} from "../key-values/types.ts";
import { createStorageError, type ServerConnection } from "../orvanta-server/index.ts";
import { createRemotePersistentValueKnowledgeMutation } from "./knowledge-mutation.ts";
import { createRemotePersistentValueProtocolError, fetchPersistentValue } from "./request.ts";
import type { PersistentValueAnswers } from "./types.ts";

/**
 * Each try costs a get and a compare-and-set, so one update sends at most 16 requests.
 */
const REMOTE_PERSISTENT_VALUE_UPDATE_MAX_ATTEMPTS = 8;

/** The store of the server that the environment names, else of the saved sign-in, if there is one. */
export function createRemoteWorkflowPersistentValueStoreFromEnv(
  env: Record<string, string | undefined> = process.env,
): RemoteWorkflowPersistentValueStore | undefined {
  // A variable that is set wins even when it is blank.
  const serverUrl = env["WORKFLOW_PERSISTENT_VALUE_SERVER_URL"] ?? env["ORVANTA_SERVER_URL"];
  const token = env["WORKFLOW_PERSISTENT_VALUE_SERVER_TOKEN"] ?? env["ORVANTA_SERVER_ADMIN_KEY"];
  // Half a configuration counts as none: an address without a token, or with a blank one, leads to
  // the saved sign-in, which then supplies both.
  if (serverUrl?.trim() && token?.trim()) {
    return new RemoteWorkflowPersistentValueStore({ serverUrl, token });
  }
  const signIn = readOrvantaCliAuthConfigSync(env);
  return signIn.serverUrl && signIn.apiKey
    ? new RemoteWorkflowPersistentValueStore({ serverUrl: signIn.serverUrl, token: signIn.apiKey })
    : undefined;
}

/** Takes no locks: of writers that meet, the later one learns that its revision is gone. */
export class RemoteWorkflowPersistentValueStore implements WorkflowKVStore {
  readonly #server: ServerConnection;

  constructor({ serverUrl, token }: ServerConnection) {
    this.#server = { serverUrl: serverUrl.trim().replace(/\/+$/, ""), token: token.trim() };
  }

  /**
   * Undefined means that there is no entry. A stored null comes back as null.
   */
  async getValue(input: WorkflowKVStoreInput): Promise<JsonValue | undefined> {
    const found = await this.#getEntry(normalizeWorkflowKVStoreInput(input));
    return found.exists ? found.value : undefined;
  }

  /**
   * Replaces whatever is there without looking at its revision. A new value that depends on the
   * old one needs `updateValue`.
   */
  async setValue(
    input: WorkflowKVStoreInput & { value: unknown; source?: WorkflowKVWriteSource },
  ): Promise<void> {
    const { value, source } = input;
    // A value that can't be stored is refused here, before any request.
    assertKVValue(value);
    const entry = normalizeWorkflowKVStoreInput(input);
    await fetchPersistentValue(this.#server, { operation: "set", entry, value, source });
  }

  /** The updater runs again whenever somebody else has changed the value meanwhile. */
  async updateValue<T>(
    input: WorkflowKVStoreInput & { source?: WorkflowKVWriteSource },
    updater: WorkflowKVUpdater<T>,
  ): Promise<T> {
    const entry = normalizeWorkflowKVStoreInput(input);
    for (let attempt = 1; attempt <= REMOTE_PERSISTENT_VALUE_UPDATE_MAX_ATTEMPTS; attempt += 1) {
      const found = await this.#getEntry(entry);
      // The revision is the condition of the write below, and null there means that no value
      // exists yet. An existing value without a revision therefore can't be updated.
      if (found.exists && typeof found.revision !== "string") {
        throw createRemotePersistentValueProtocolError(
          "did not return a revision for an existing value.",
        );
      }
      // The updater's result is used at once and not awaited, so it has to be the value itself.
      // For a missing entry the updater is given undefined.
      const value = updater(found.exists ? found.value : undefined);
      assertKVValue(value);
      // Say two writers read 1 at the same revision and both add 1. The first is applied; the
      // second gets `applied: false`, reads 2 in the next round and writes 3. A request that fails
      // leaves the loop at once and isn't tried again.
      const answer = await fetchPersistentValue(this.#server, {
        operation: "compare-and-set",
        entry,
        expectedRevision: found.exists ? found.revision : null,
        value,
        source: input.source,
      });
      // Without this check an answer that lacks `applied` would pass for a conflict and be tried
      // again.
      if (!isRecord(answer) || typeof answer.applied !== "boolean") {
        throw createRemotePersistentValueProtocolError(
          "returned an invalid compare-and-set result.",
        );
      }
      // This is the updater's own result, not read back: a Set is still a Set here, while later
      // readers get an array.
      if (answer.applied) return value;
    }
    throw createStorageError(
      "Workflow PersistentValue update could not complete because the value kept changing concurrently.",
      {
        serverUrl: this.#server.serverUrl,
        maxAttempts: REMOTE_PERSISTENT_VALUE_UPDATE_MAX_ATTEMPTS,
      },
    );
  }

  /** The server checks the change and carries it out in one step. */
  async executeNamespaceMutation(
    namespace: WorkflowKVNamespaceInput,
    mutation: WorkflowKVMutation,
  ): Promise<unknown> {
    // The mutation is translated before anything is sent, so an unknown type rejects without a
    // request.
    return fetchPersistentValue(this.#server, {
      operation: "knowledge-mutation",
      namespace: normalizeWorkflowKVNamespaceLockInput(namespace),
      mutation: createRemotePersistentValueKnowledgeMutation(mutation),
    });
  }

  /**
   * Checks only `exists`. The revision is left to `updateValue`, the one caller that needs it.
   */
  async #getEntry(entry: WorkflowKVStoreInput): Promise<PersistentValueAnswers["get"]> {
    const found = await fetchPersistentValue(this.#server, { operation: "get", entry });
    if (isRecord(found) && typeof found.exists === "boolean") {
      return found as PersistentValueAnswers["get"];
    }
    throw createRemotePersistentValueProtocolError("returned an invalid get result.");
  }
}
