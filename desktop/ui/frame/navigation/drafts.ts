/** What the view in sight holds and the store doesn't know yet. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { hasDraft, readEditorText } from "../../kit/unsaved-work/index.ts";
import { updateFileContent, useDesktopStore } from "../../store/index.ts";

export function flushEditorToStore(): void {
  const { selectedFilePath } = useDesktopStore.getState();
  const text = readEditorText();
  if (selectedFilePath && text !== undefined) updateFileContent(selectedFilePath, text);
}

/** Whether a document that is being written may be dropped. `action` is what the user is about to do. */
export async function confirmDiscardKnowledgeDraft(action: string): Promise<boolean> {
  if (!hasDraft()) return true;
  return requestDesktopConfirm({
    title: translateDesktop("discardKnowledgeTitle"),
    description: translateDesktop("discardKnowledgeDescription", { action }),
    confirmLabel: translateDesktop("discardKnowledgeConfirm"),
    cancelLabel: translateDesktop("keepEditing"),
    tone: "warning",
  });
}
