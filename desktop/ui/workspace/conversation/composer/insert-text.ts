import { changeConversationDraft } from "../../../store/index.ts";

/** Puts text where the user is writing, as a paste does; behind the message once its box is gone. */
export function insertText(box: HTMLTextAreaElement, text: string, conversationId: string): void {
  // As if it was typed, so that it can be undone.
  if (document.activeElement === box && document.execCommand("insertText", false, text)) return;
  if (box.isConnected) box.setRangeText(text, box.selectionStart, box.selectionEnd, "end");
  changeConversationDraft(conversationId, ({ messageText }) => ({
    messageText: box.isConnected ? box.value : messageText + text,
  }));
}
