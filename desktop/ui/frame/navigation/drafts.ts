/** What the view in sight holds and the store doesn't know yet. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { updateFileContent, useDesktopStore } from "../../store/index.ts";
import type { EditorHandle } from "../../workspace/files/index.ts";

/** The code editor, while there is one. */
export const editorRef: { current: EditorHandle | null } = { current: null };

export function flushEditorToStore(): void {
  const { selectedFilePath } = useDesktopStore.getState();
  const text = editorRef.current?.getValue();
  if (selectedFilePath && text !== undefined) updateFileContent(selectedFilePath, text);
}

let isKnowledgeDraftDirty = false;

/** Told by the knowledge view; to be withdrawn when it goes away. */
export function setKnowledgeDraftDirty(isDirty: boolean): void {
  isKnowledgeDraftDirty = isDirty;
}

export function hasKnowledgeDraft(): boolean {
  return isKnowledgeDraftDirty;
}

/** Whether a document that is being written may be dropped. `action` is what the user is about to do. */
export async function confirmDiscardKnowledgeDraft(action: string): Promise<boolean> {
  if (!isKnowledgeDraftDirty) return true;
  return requestDesktopConfirm({
    title: translateDesktop("discardKnowledgeTitle"),
    description: translateDesktop("discardKnowledgeDescription", { action }),
    confirmLabel: translateDesktop("discardKnowledgeConfirm"),
    cancelLabel: translateDesktop("keepEditing"),
    tone: "warning",
  });
}
