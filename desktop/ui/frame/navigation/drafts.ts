/** What the view in sight holds and the store doesn't know yet. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { listDrafts, readEditorText } from "../../kit/unsaved-work/index.ts";
import { updateFileContent, useDesktopStore } from "../../store/index.ts";

export function flushEditorToStore(): void {
  const { selectedFilePath } = useDesktopStore.getState();
  const text = readEditorText();
  if (selectedFilePath && text !== undefined) updateFileContent(selectedFilePath, text);
}

/**
 * Whether what is being written may be dropped, such as a document. `action` is what the user is about to do,
 * and `place` what they leave by that.
 */
export async function confirmDiscardDrafts(
  action: string,
  place: "view" | "window" = "view",
): Promise<boolean> {
  for (const { title, describe } of listDrafts(place)) {
    const isConfirmed = await requestDesktopConfirm({
      title,
      description: describe(action),
      confirmLabel: translateDesktop("discardKnowledgeConfirm"),
      cancelLabel: translateDesktop("keepEditing"),
      tone: "warning",
    });
    if (!isConfirmed) return false;
  }
  return true;
}
