import {
  changeConversationDraft,
  readConversationDraft,
  useDesktopStore,
} from "../../../store/index.ts";

/** Puts text where the user is writing, as a paste does; behind the message once its box is gone. */
export function insertText(box: HTMLTextAreaElement, text: string, conversationId: string): void {
  if (box.isConnected) {
    box.setRangeText(text, box.selectionStart, box.selectionEnd, "end");
    changeConversationDraft(conversationId, { messageText: box.value });
    return;
  }
  const { messageText } = readConversationDraft(useDesktopStore.getState(), conversationId);
  changeConversationDraft(conversationId, { messageText: messageText + text });
}
