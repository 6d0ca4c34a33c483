/*
 * Formats a document's time for display, with a translated text where it is missing.
 */
import { i18n } from "@orvanta/shared/i18n";
import { formatDateTimeText } from "../../../kit/dates/index.ts";

export function formatKnowledgeDate(value: string | undefined): string {
  return value ? formatDateTimeText(value) : i18n.t("unknownTime");
}
