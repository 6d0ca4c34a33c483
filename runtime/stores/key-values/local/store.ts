/*
 * Reads and writes JSON values as files below one root directory, under a lock for each namespace.
 * A call first normalizes its input and looks for an open transaction in its own asynchronous
 * flow. With one, reads consult the staged writes before the files, and writes are only staged, to
 * be committed together when the operation succeeds. Without one, each call takes the lock for
 * itself, which also carries out the journals that killed processes left for that namespace.
 */
import { AsyncLocalStorage } from "node:async_hooks";
import { setImmediate } from "node:timers/promises";

import type { JsonValue } from "@orvanta/shared/json";

import type { WorkflowError } from "../../../base/errors/index.ts";
import { createWorkflowPersistentValueContext } from "../context.ts";
import type { WorkflowKVContextOptions } from "../context.ts";
import {
  createKVEntryIdentity,
  createKVStorageError,
  isSameKVNamespace,
  normalizeWorkflowKVNamespaceLockInput,
  normalizeWorkflowKVStoreInput,
  normalizeWorkflowKVWriteSource,
} from "../identity.ts";
import type {
  WorkflowKVContext,
  WorkflowKVNamespaceInput,
  WorkflowKVStore,
  WorkflowKVStoreInput,
  WorkflowKVWriteSource,
} from "../types.ts";
import { readLocalKVEntry, serializeLocalKVValue } from "./entries.ts";
import type { LocalKVWrite } from "./entries.ts";
import { withLocalKVPathLock } from "./locks.ts";
import { normalizeLocalKVRootDir, resolveLocalKVEntryPath } from "./paths.ts";
import {
  commitLocalKVNamespaceTransaction,
  withLocalKVNamespaceReadLock,
  withRecoveredLocalKVNamespaceLock,
} from "./transactions.ts";
import type { LocalKVNamespaceTransaction, LocalKVStagedWrites } from "./transactions.ts";
import { writeLocalKVEntries } from "./write-entries.ts";

/**
 * Values in small files under one directory, which any number of processes may use at once.
 *
 * Inside `withNamespaceLock` the store's operations see and extend the transaction, because they run
 * in its flow. Another store object over the same directory doesn't: it waits for the lock.
 */
export function createLocalWorkflowKVStore(options: {
  rootDir: string;
}): Required<Omit<WorkflowKVStore, "executeNamespaceMutation">> {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  // Belongs to this store object alone, which is why a second store over the same directory never
  // joins its transactions.
  const transactions = new AsyncLocalStorage<LocalKVNamespaceTransaction>();

  function findTransaction(
    requested: WorkflowKVNamespaceInput,
  ): LocalKVNamespaceTransaction | undefined {
    const current = transactions.getStore();
    // A call that outlives its transaction still finds it here. It counts as outside then, and
    // takes the lock itself.
    if (!current?.isOpen) return undefined;
    if (isSameKVNamespace(current.namespace, requested)) return current;
    // Waiting for a second lock while holding one could end with two transactions waiting for each
    // other, so this fails at once.
    throw createLocalKVNestedNamespaceError(current.namespace, requested);
  }

  function readValue(
    input: WorkflowKVStoreInput,
    staged?: LocalKVStagedWrites,
  ): JsonValue | undefined {
    // Parsed anew for each read, so a caller that changes the result doesn't change what will be
    // committed.
    const write = staged?.get(createKVEntryIdentity(input));
    if (write) return JSON.parse(write.valueText) as JsonValue;
    return readLocalKVEntry(resolveLocalKVEntryPath(rootDir, input), input)?.entry.value;
  }

  /** Also holds the lock of the entry, for programs that lock no more than the entry they change. */
  function withEntryLock<T>(input: WorkflowKVStoreInput, operation: () => Promise<T>): Promise<T> {
    return withRecoveredLocalKVNamespaceLock(rootDir, input, () =>
      withLocalKVPathLock(`${resolveLocalKVEntryPath(rootDir, input)}.lock`, operation),
    );
  }

  async function runTransaction<T>(
    withLock: typeof withLocalKVNamespaceReadLock,
    namespace: WorkflowKVNamespaceInput,
    operation: () => T | Promise<T>,
  ): Promise<T> {
    const requested = normalizeWorkflowKVNamespaceLockInput(namespace);
    // A nested call joins the outer transaction and commits nothing itself. What it staged stays
    // staged even if it fails and the outer operation catches the error.
    if (findTransaction(requested)) return operation();

    // Normally the lock passes no arguments, and the transaction starts empty. On a full disk the
    // read lock passes the writes of unfinished journals, so that reads see them, and the error
    // that forbids new ones.
    return withLock(rootDir, requested, async (staged = new Map(), fullDiskError) => {
      const transaction = { namespace: requested, isOpen: true, staged, fullDiskError };
      let result: T;
      try {
        result = await transactions.run(transaction, operation);
      } finally {
        // Has to come before the commit, which copies the staged writes: one added later would be
        // lost. If the operation threw, the commit is never reached, and the staged writes are
        // dropped.
        transaction.isOpen = false;
      }
      // On a full disk the staged writes come from the journals of others, and no lock is held, so
      // there is nothing to commit.
      if (!fullDiskError) await commitLocalKVNamespaceTransaction(rootDir, transaction);
      return result;
    });
  }

  return {
    async getValue(input) {
      const target = normalizeWorkflowKVStoreInput(input);
      const transaction = findTransaction(target);
      if (!transaction) {
        return withLocalKVNamespaceReadLock(rootDir, target, (staged) => readValue(target, staged));
      }
      // Read before the pause, so the result is the value at the time of the call, whatever is
      // staged meanwhile.
      const value = readValue(target, transaction.staged);
      // A transaction may read thousands of entries in a row: timers and signals need their turn.
      await setImmediate();
      return value;
    },

    async setValue({ value, source, ...input }) {
      const target = normalizeWorkflowKVStoreInput(input);
      const transaction = findTransaction(target);
      // Serializes before anything is locked or staged, so a value that is refused leaves the old
      // one untouched.
      const write = createWrite(target, value, source);
      if (transaction) stage(transaction, write);
      else await withEntryLock(target, () => writeLocalKVEntries(rootDir, [write]));
    },

    async updateValue({ source, ...input }, updater) {
      const target = normalizeWorkflowKVStoreInput(input);
      const transaction = findTransaction(target);
      if (transaction) {
        // Nothing is awaited between reading and staging. Two updates started together therefore
        // count 0, 1, 2 and don't both start from 0.
        const value = updater(readValue(target, transaction.staged));
        stage(transaction, createWrite(target, value, source));
        return value;
      }
      return withEntryLock(target, async () => {
        // Reads under the same lock as the write, so no other process that takes it can change the
        // value in between.
        const value = updater(readValue(target));
        await writeLocalKVEntries(rootDir, [createWrite(target, value, source)]);
        return value;
      });
    },

    withNamespaceLock: (namespace, operation) =>
      runTransaction(withRecoveredLocalKVNamespaceLock, namespace, operation),
    // Readers exclude each other as well: there is one kind of lock.
    withNamespaceReadLock: (namespace, operation) =>
      runTransaction(withLocalKVNamespaceReadLock, namespace, operation),
  };
}

/** A persistent-value context over the files of one project, for the desktop and its boards. */
export function createLocalWorkflowPersistentValueContext({
  rootDir,
  ...options
}: { rootDir: string } & Omit<WorkflowKVContextOptions, "store">): WorkflowKVContext {
  const store = createLocalWorkflowKVStore({ rootDir });
  return createWorkflowPersistentValueContext({ ...options, store });
}

function createWrite(
  input: WorkflowKVStoreInput,
  value: unknown,
  source: WorkflowKVWriteSource | undefined,
): LocalKVWrite {
  return {
    input,
    valueText: serializeLocalKVValue(value),
    source: normalizeWorkflowKVWriteSource(source),
  };
}

function stage(transaction: LocalKVNamespaceTransaction, write: LocalKVWrite): void {
  // Reached in a read transaction on a full disk, which may look at values but not change them.
  if (transaction.fullDiskError) throw transaction.fullDiskError;
  // A later write to the same entry replaces the earlier one, so a journal holds one write per
  // entry, as its parser demands.
  transaction.staged.set(createKVEntryIdentity(write.input), write);
}

function createLocalKVNestedNamespaceError(
  currentNamespace: WorkflowKVNamespaceInput,
  requested: WorkflowKVNamespaceInput,
): WorkflowError {
  // The request may be the input of an entry. Normalizing reduces it to its namespace, so the key
  // stays out of the error.
  return createKVStorageError(
    "Local workflow KV namespace transactions cannot access a different namespace while holding a lock.",
    { currentNamespace, requestedNamespace: normalizeWorkflowKVNamespaceLockInput(requested) },
  );
}
