import { createKVEntryIdentity, normalizeWorkflowName } from "../identity.ts";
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
  listLocalKVEntryInputs,
  listLocalKVNamespaceInputs,
  normalizeLocalKVRootDir,
  resolveLocalKVEntryPath,
} from "./paths.ts";
import { recoverLocalKVTransactions, withRecoveredLocalKVNamespaceLock } from "./transactions.ts";

type NamedNamespace = Exclude<WorkflowKVNamespaceInput, { scope: "global" }>;

/**
 * Gives the values of a workflow and of its conversations to the name under which the workflow runs
 * from now on. There they replace values with the same keys. Whoever is interrupted calls it again.
 */
export async function renameLocalKVWorkflow(options: {
  rootDir: string;
  workflowName: string;
  nextWorkflowName: string;
}): Promise<void> {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  const workflowName = normalizeWorkflowName(options.workflowName);
  const nextWorkflowName = normalizeWorkflowName(options.nextWorkflowName);
  if (workflowName === nextWorkflowName) return;

  await recoverLocalKVTransactions(rootDir);
  for (const namespace of findNamespaces(rootDir, workflowName)) {
    const nextNamespace = { ...namespace, workflowName: nextWorkflowName };
    // Nobody else holds two of these locks, so nobody can wait for this one in a circle.
    await withRecoveredLocalKVNamespaceLock(rootDir, namespace, () =>
      withRecoveredLocalKVNamespaceLock(rootDir, nextNamespace, () =>
        moveEntries(rootDir, namespace, nextNamespace),
      ),
    );
  }
}

function findNamespaces(rootDir: string, workflowName: string): Iterable<NamedNamespace> {
  const namespaces = new Map<string, NamedNamespace>();
  for (const { key: _key, ...namespace } of listLocalKVEntryInputs(rootDir)) {
    if (namespace.scope === "global" || namespace.workflowName !== workflowName) continue;
    namespaces.set(createKVEntryIdentity({ ...namespace, key: "" }), namespace);
  }
  return namespaces.values();
}

function moveEntries(
  rootDir: string,
  namespace: NamedNamespace,
  nextNamespace: NamedNamespace,
): Promise<void> {
  return withLocalKVInspectionIndexLock(rootDir, async () => {
    const moves = listLocalKVNamespaceInputs(rootDir, namespace).map((input) => ({
      input,
      nextInput: { ...nextNamespace, key: input.key },
    }));
    const changing = moves.flatMap(({ input, nextInput }) => [input, nextInput]);
    markLocalKVInspectionIndexDirty(rootDir, changing);
    await forEachInTurns(moves, ({ input, nextInput }) => moveEntry(rootDir, input, nextInput));
  });
}

function moveEntry(
  rootDir: string,
  input: WorkflowKVStoreInput,
  nextInput: WorkflowKVStoreInput,
): void {
  const entry = readEntryIfValid(rootDir, input);
  if (!entry) return;
  const { value, source, updatedAt } = entry;
  writeLocalKVEntryFiles(rootDir, {
    input: nextInput,
    valueText: JSON.stringify(value),
    source,
    updatedAt: isDateTimeText(updatedAt) ? updatedAt : undefined,
  });
  removeLocalKVEntryFiles(rootDir, input);
}

function readEntryIfValid(rootDir: string, input: WorkflowKVStoreInput) {
  try {
    return readLocalKVEntry(resolveLocalKVEntryPath(rootDir, input), input)?.entry;
  } catch {
    return undefined; // A damaged file stays where it is, and the others move without it.
  }
}
