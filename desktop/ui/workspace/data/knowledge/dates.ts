import { i18n } from "@orvanta/shared/i18n";
import { formatDesktopDateTime } from "../../../kit/dates/index.ts";

/** A text that is no date as it is. */
export function formatKnowledgeDate(value: string | undefined): string {
  if (!value) return i18n.t("unknownTime");
  return formatDesktopDateTime(value) ?? value;
}
