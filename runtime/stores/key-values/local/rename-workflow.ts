import { existsSync } from "node:fs";

import { normalizeWorkflowName } from "../identity.ts";
import type { WorkflowKVNamespaceInput, WorkflowKVStoreInput } from "../types.ts";
import {
  isDateTimeText,
  readLocalKVEntry,
  removeLocalKVEntryFiles,
  writeLocalKVEntryFiles,
} from "./entries.ts";
import { forEachInTurns } from "./files.ts";
import {
  markLocalKVInspectionIndexDirty,
  withLocalKVInspectionIndexLock,
} from "./inspection-index.ts";
import {
  listLocalKVNamespaceInputs,
  listLocalKVNamespaces,
  normalizeLocalKVRootDir,
  resolveLocalKVEntryPath,
  resolveLocalKVNamespaceLockPath,
} from "./paths.ts";
import { recoverLocalKVTransactions, withRecoveredLocalKVNamespaceLock } from "./transactions.ts";

type NamedNamespace = Exclude<WorkflowKVNamespaceInput, { scope: "global" }>;

interface LocalKVWorkflowRename {
  rootDir: string;
  workflowName: string;
  nextWorkflowName: string;
}

/**
 * Gives the values of a workflow and of its conversations to the name under which the workflow runs
 * from now on. There they replace values with the same keys. Whoever is interrupted calls it again.
 */
export function renameLocalKVWorkflow(options: LocalKVWorkflowRename): Promise<void> {
  return renameWorkflow(options, moveEntry);
}

/** The same where other projects may go on under the old name: the values stay, and none is replaced. */
export function copyLocalKVWorkflow(options: LocalKVWorkflowRename): Promise<void> {
  return renameWorkflow(options, copyEntry);
}

type RenameEntry = (
  rootDir: string,
  input: WorkflowKVStoreInput,
  nextInput: WorkflowKVStoreInput,
) => void;

async function renameWorkflow(
  options: LocalKVWorkflowRename,
  renameEntry: RenameEntry,
): Promise<void> {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  const workflowName = normalizeWorkflowName(options.workflowName);
  const nextWorkflowName = normalizeWorkflowName(options.nextWorkflowName);
  if (workflowName === nextWorkflowName) return;

  await recoverLocalKVTransactions(rootDir);
  for (const namespace of listLocalKVNamespaces(rootDir)) {
    if (namespace.scope === "global" || namespace.workflowName !== workflowName) continue;
    const nextNamespace = { ...namespace, workflowName: nextWorkflowName };
    const rename = () => renameEntries(rootDir, namespace, nextNamespace, renameEntry);
    const [lockPath, nextLockPath] = [namespace, nextNamespace].map((locked) =>
      resolveLocalKVNamespaceLockPath(rootDir, locked),
    );
    // Nobody else holds two of these locks, so nobody can wait for this one in a circle.
    await withRecoveredLocalKVNamespaceLock(rootDir, namespace, () =>
      lockPath === nextLockPath
        ? rename()
        : withRecoveredLocalKVNamespaceLock(rootDir, nextNamespace, rename),
    );
  }
}

function renameEntries(
  rootDir: string,
  namespace: NamedNamespace,
  nextNamespace: NamedNamespace,
  renameEntry: RenameEntry,
): Promise<void> {
  return withLocalKVInspectionIndexLock(rootDir, async () => {
    const renamed = listLocalKVNamespaceInputs(rootDir, namespace).map((input) => ({
      input,
      nextInput: { ...nextNamespace, key: input.key },
    }));
    const changing = renamed.flatMap(({ input, nextInput }) => [input, nextInput]);
    markLocalKVInspectionIndexDirty(rootDir, changing);
    await forEachInTurns(renamed, ({ input, nextInput }) => renameEntry(rootDir, input, nextInput));
  });
}

function moveEntry(...[rootDir, input, nextInput]: Parameters<RenameEntry>): void {
  if (writeCopy(rootDir, input, nextInput)) removeLocalKVEntryFiles(rootDir, input);
}

function copyEntry(...[rootDir, input, nextInput]: Parameters<RenameEntry>): void {
  if (!existsSync(resolveLocalKVEntryPath(rootDir, nextInput)))
    writeCopy(rootDir, input, nextInput);
}

/** Tells whether there was anything to copy. */
function writeCopy(...[rootDir, input, nextInput]: Parameters<RenameEntry>): boolean {
  const entry = readEntryIfValid(rootDir, input);
  if (!entry) return false;
  const { value, source, updatedAt } = entry;
  writeLocalKVEntryFiles(rootDir, {
    input: nextInput,
    valueText: JSON.stringify(value),
    source,
    updatedAt: isDateTimeText(updatedAt) ? updatedAt : undefined,
  });
  return true;
}

function readEntryIfValid(rootDir: string, input: WorkflowKVStoreInput) {
  try {
    return readLocalKVEntry(resolveLocalKVEntryPath(rootDir, input), input)?.entry;
  } catch {
    return undefined; // A damaged file stays where it is, and the others move without it.
  }
}
