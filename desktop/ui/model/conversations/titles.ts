import { SUPPORTED_LOCALES } from "@orvanta/shared/i18n";
import { i18n } from "@orvanta/shared/i18n/page";

/** Stored in English; views show it in the user's language. */
export const DEFAULT_CONVERSATION_TITLE = "New conversation";

const MAX_TITLE_LENGTH = 36;

/** The title of a conversation that begins with this text. */
export function createConversationTitle(text: string): string {
  const title = text.trim().replace(/\s+/g, " ");
  if (title === "") return DEFAULT_CONVERSATION_TITLE;
  return title.length <= MAX_TITLE_LENGTH ? title : `${title.slice(0, MAX_TITLE_LENGTH - 1)}...`;
}

/** Whether nobody has named the conversation yet, whatever the language was when it began. */
export function isBlankConversationTitle(title = ""): boolean {
  const text = title.trim().toLowerCase();
  const defaults = SUPPORTED_LOCALES.map((lng) => i18n.t("conversationDefaultTitle", { lng }));
  return text === "" || defaults.some((name) => name.toLowerCase() === text);
}

/** How the conversation is called in lists and questions. */
export function formatConversationDisplayTitle({ title }: { title?: string }): string {
  return readEditableConversationTitle({ title }) || i18n.t("defaultConversation");
}

/** What the user has to begin with when they rename it. */
export function readEditableConversationTitle({ title = "" }: { title?: string }): string {
  return isBlankConversationTitle(title) ? "" : title.trim();
}
