import { translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { readOrvantaI18nTextDescriptors } from "@orvanta/shared/i18n/page";
import type { WorkflowOutputItem } from "@orvanta/shared/live-runs";
import { inferOutputContentType } from "@orvanta/shared/output-items";
import { formatOutputText } from "./value-texts.ts";

/** Text that the workflow has given neither a title, under which the runtime says "Output", nor anything else. */
export function isInlineOutputItem(item: WorkflowOutputItem): boolean {
  const { title, icon, iconPreset, metadata, collapsed, content } = item;
  const contentType = item.contentType ?? inferOutputContentType(content);
  return (
    title === "Output" &&
    !icon &&
    !iconPreset &&
    !metadata &&
    !collapsed &&
    (contentType === "markdown" || contentType === "text")
  );
}

/** In the user's language, where the runtime has said it in its own. */
export function localizeOutputItem(item: WorkflowOutputItem): WorkflowOutputItem {
  const descriptors = readOrvantaI18nTextDescriptors(item);
  if (!descriptors) return item;
  const { title, content } = descriptors;
  return {
    ...item,
    title: translateOrvantaI18nDescriptor(title, item.title),
    content: content
      ? translateOrvantaI18nDescriptor(content, formatOutputText(item.content))
      : item.content,
  };
}

/** "Run cancelled" needs no "Run cancelled." below it, and nobody wants to open an empty row. */
export function hasMoreToSay(item: WorkflowOutputItem): boolean {
  if (readOrvantaI18nTextDescriptors(item)?.content?.key === "runCancelledFallback") return false;
  return item.contentType === "json" || (item.content ?? "") !== "";
}

/** What the user reads of an item whose content is a text, with the title above it. */
export function formatOutputItemText(item: WorkflowOutputItem): string {
  const { title, content } = localizeOutputItem(item);
  if (isInlineOutputItem(item)) return formatOutputText(content);
  return hasMoreToSay(item) ? `${title}\n\n${formatOutputText(content)}` : title;
}
