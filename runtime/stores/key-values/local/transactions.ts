/**
 * Makes the writes of a namespace transaction appear together, also when the process is killed.
 *
 * They are first put into one journal file, and from then on they count as made: whoever holds the
 * lock of the namespace next finds the journal of a killed process, and makes its writes before
 * doing anything else. Making them twice does no harm, because nobody else wrote in between.
 */
import { randomUUID } from "node:crypto";
import { readdirSync, rmSync } from "node:fs";
import path from "node:path";
import { setImmediate } from "node:timers/promises";

import { isRecord } from "@orvanta/shared/json";

import {
  createKVEntryIdentity,
  createKVStorageError,
  isSameKVNamespace,
  normalizeWorkflowKVNamespaceLockInput,
  normalizeWorkflowKVStoreInput,
  normalizeWorkflowKVWriteSource,
} from "../identity.ts";
import type {
  WorkflowKVNamespaceInput,
  WorkflowKVStoreInput,
  WorkflowKVWriteSource,
} from "../types.ts";
import { serializeLocalKVValue } from "./entries.ts";
import type { LocalKVWrite } from "./entries.ts";
import {
  isFullDiskError,
  isMissingPathError,
  readLocalKVJsonFile,
  writeLocalKVFileAtomically,
} from "./files.ts";
import { withLocalKVPathLock } from "./locks.ts";
import { resolveLocalKVNamespaceLockPath, resolveLocalKVPath } from "./paths.ts";
import { writeLocalKVEntries } from "./write-entries.ts";

const LOCAL_KV_TRANSACTION_JOURNAL_VERSION = 1;

/** Writes that are still to be made, by the identity of their entries. */
export type LocalKVStagedWrites = Map<string, LocalKVWrite>;

export interface LocalKVNamespaceTransaction {
  namespace: WorkflowKVNamespaceInput;
  /** False once its operation has ended: what comes later must not be added, it would be lost. */
  isOpen: boolean;
  staged: LocalKVStagedWrites;
  /** Why it can only read: it runs without a lock. */
  fullDiskError?: unknown;
}

interface LocalKVTransactionJournal {
  namespace: WorkflowKVNamespaceInput;
  writes: LocalKVWrite[];
}

/** Runs an operation as the only one on its namespace, after what killed processes left to do. */
export async function withRecoveredLocalKVNamespaceLock<T>(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
  operation: () => T | Promise<T>,
): Promise<T> {
  // In a turn of the event loop of its own: a long row of operations leaves timers and signals theirs.
  await setImmediate();
  return withLocalKVPathLock(resolveLocalKVNamespaceLockPath(rootDir, namespace), async () => {
    await recoverLocalKVTransactionsForLockedNamespace(rootDir, namespace);
    return operation();
  });
}

/**
 * The same for an operation that reads. Where the disk is too full for a lock, it runs without one, and is told
 * why. It is then also given the writes of killed processes that could not be made.
 */
export async function withLocalKVNamespaceReadLock<T>(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
  operation: (staged?: LocalKVStagedWrites, fullDiskError?: unknown) => T | Promise<T>,
): Promise<T> {
  let isRunning = false;
  try {
    return await withRecoveredLocalKVNamespaceLock(rootDir, namespace, () => {
      isRunning = true;
      return operation();
    });
  } catch (error) {
    if (isRunning || !isFullDiskError(error)) throw error;
    const staged: LocalKVStagedWrites = new Map();
    for (const { writes } of readJournals(rootDir, namespace)) {
      for (const write of writes) staged.set(createKVEntryIdentity(write.input), write);
    }
    return operation(staged, error);
  }
}

/** The caller holds the lock of the namespace. */
export async function commitLocalKVNamespaceTransaction(
  rootDir: string,
  { namespace, staged }: LocalKVNamespaceTransaction,
): Promise<void> {
  if (staged.size === 0) return;
  const writes = [...staged.values()];
  const journal = {
    version: LOCAL_KV_TRANSACTION_JOURNAL_VERSION,
    namespace,
    writes: writes.map(({ input, valueText, source }) => ({
      input,
      value: JSON.parse(valueText) as unknown,
      source,
    })),
  };
  const journalPath = resolveLocalKVPath(rootDir, ".transactions", `${randomUUID()}.json`);
  // Without the flush a power cut could leave an empty journal, which would block every operation.
  writeLocalKVFileAtomically(journalPath, `${JSON.stringify(journal)}\n`, { flush: true });
  await applyJournal(rootDir, journalPath, writes);
}

async function recoverLocalKVTransactionsForLockedNamespace(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
): Promise<void> {
  for (const { journalPath, writes } of readJournals(rootDir, namespace)) {
    await applyJournal(rootDir, journalPath, writes);
  }
}

/** Makes the writes that killed processes left to do in any namespace. */
export async function recoverLocalKVTransactions(rootDir: string): Promise<void> {
  if (listJournalPaths(rootDir).length === 0) return;
  const recoveryLockPath = resolveLocalKVPath(rootDir, ".locks", "transactions", "recovery.lock");
  await withLocalKVPathLock(recoveryLockPath, async () => {
    for (const journalPath of listJournalPaths(rootDir)) {
      const namespace = readJournalNamespace(journalPath);
      if (!namespace) continue;
      await withLocalKVPathLock(resolveLocalKVNamespaceLockPath(rootDir, namespace), async () => {
        // Its own process may have finished it while this one waited for the lock.
        const journal = readJournal(journalPath);
        if (journal) await applyJournal(rootDir, journalPath, journal.writes);
      });
    }
  });
}

async function applyJournal(
  rootDir: string,
  journalPath: string,
  writes: LocalKVWrite[],
): Promise<void> {
  await writeLocalKVEntries(rootDir, writes);
  rmSync(journalPath, { force: true });
}

function* readJournals(
  rootDir: string,
  namespace: WorkflowKVNamespaceInput,
): Generator<{ journalPath: string; writes: LocalKVWrite[] }> {
  for (const journalPath of listJournalPaths(rootDir)) {
    const journal = readJournal(journalPath);
    if (journal && isSameKVNamespace(journal.namespace, namespace)) {
      yield { journalPath, writes: journal.writes };
    }
  }
}

function listJournalPaths(rootDir: string): string[] {
  const directory = resolveLocalKVPath(rootDir, ".transactions");
  try {
    return readdirSync(directory, { withFileTypes: true })
      .filter((item) => item.isFile() && item.name.endsWith(".json"))
      .map((item) => path.join(directory, item.name));
  } catch (error) {
    if (isMissingPathError(error)) return [];
    throw error;
  }
}

function readJournalNamespace(journalPath: string): WorkflowKVNamespaceInput | undefined {
  try {
    return readJournal(journalPath)?.namespace;
  } catch {
    // A listing says what the file is, where a single entry can't be read because of it.
    throw createInvalidJournalError(journalPath);
  }
}

/** Nothing when the journal has been applied and removed meanwhile. */
function readJournal(journalPath: string): LocalKVTransactionJournal | undefined {
  const file = readLocalKVJsonFile(journalPath, { strict: true });
  if (!file) return undefined;
  const journal = parseLocalKVTransactionJournal(file.content);
  if (journal) return journal;
  throw createInvalidJournalError(journalPath);
}

export function parseLocalKVTransactionJournal(
  value: unknown,
): LocalKVTransactionJournal | undefined {
  if (!isRecord(value) || value.version !== LOCAL_KV_TRANSACTION_JOURNAL_VERSION) return undefined;
  if (!Array.isArray(value.writes)) return undefined;
  try {
    const namespace = normalizeWorkflowKVNamespaceLockInput(
      value.namespace as WorkflowKVNamespaceInput,
    );
    const writes = value.writes.map(readJournalWrite);
    const identities = new Set(writes.map(({ input }) => createKVEntryIdentity(input)));
    const isValid =
      identities.size === writes.length &&
      writes.every(({ input }) => isSameKVNamespace(input, namespace));
    return isValid ? { namespace, writes } : undefined;
  } catch {
    // A part of it is missing, or breaks a rule that held when it was written.
    return undefined;
  }
}

function readJournalWrite(write: Record<"input" | "value" | "source", unknown>): LocalKVWrite {
  return {
    input: normalizeWorkflowKVStoreInput(write.input as WorkflowKVStoreInput),
    valueText: serializeLocalKVValue(write.value),
    source: normalizeWorkflowKVWriteSource(write.source as WorkflowKVWriteSource | undefined),
  };
}

function createInvalidJournalError(journalPath: string) {
  return createKVStorageError(
    "Local workflow KV transaction journal is invalid and cannot be recovered.",
    { path: journalPath },
  );
}
