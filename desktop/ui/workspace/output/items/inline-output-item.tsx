import { inferOutputContentType, type WorkflowOutputItem } from "../../../model/output/index.ts";
import { OutputItemContent } from "./output-item-content.tsx";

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

export function InlineOutputItem({ item }: { item: WorkflowOutputItem }) {
  return <OutputItemContent item={item} />;
}
