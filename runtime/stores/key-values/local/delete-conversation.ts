import { normalizeConversationId } from "../identity.ts";
import { removeLocalKVEntryFiles } from "./entries.ts";
import { forEachInTurns } from "./files.ts";
import { dropLocalKVInspectionIndex, withLocalKVInspectionIndexLock } from "./inspection-index.ts";
import {
  listLocalKVNamespaceInputs,
  listLocalKVNamespaces,
  normalizeLocalKVRootDir,
} from "./paths.ts";
import { recoverLocalKVTransactions, withRecoveredLocalKVNamespaceLock } from "./transactions.ts";

/**
 * Removes what was kept for a conversation, under whatever name its workflow ran. Nothing else goes with it.
 * Whoever is interrupted calls it again.
 */
export async function deleteLocalKVConversation(options: {
  rootDir: string;
  conversationId: string;
}): Promise<void> {
  const rootDir = normalizeLocalKVRootDir(options.rootDir);
  const conversationId = normalizeConversationId(options.conversationId);
  await recoverLocalKVTransactions(rootDir);
  for (const namespace of listLocalKVNamespaces(rootDir)) {
    if (namespace.scope !== "conversation" || namespace.conversationId !== conversationId) continue;
    await withRecoveredLocalKVNamespaceLock(rootDir, namespace, () =>
      withLocalKVInspectionIndexLock(rootDir, async () => {
        // It holds the beginning of each value.
        dropLocalKVInspectionIndex(rootDir);
        await forEachInTurns(listLocalKVNamespaceInputs(rootDir, namespace), (input) =>
          removeLocalKVEntryFiles(rootDir, input),
        );
      }),
    );
  }
}
