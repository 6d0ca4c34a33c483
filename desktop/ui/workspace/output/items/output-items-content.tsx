import { memo } from "react";
import { isInlineOutputItem, type WorkflowOutputItem } from "../../../model/output/index.ts";
import { OutputItemBlock } from "./output-item-block.tsx";
import { OutputItemContent } from "./output-item-content.tsx";

interface OutputItemsContentProps {
  items: WorkflowOutputItem[];
}

/**
 * Draws only what has changed: a list that streams is a new one in every frame, its items are not. An
 * item is known by its place. Its id can be another one in the final report, and what the user has opened
 * or selected in it must stay.
 */
export const OutputItemsContent = memo(function OutputItemsContent({
  items,
}: OutputItemsContentProps) {
  return items.map((item, place) => <OutputItem key={place} item={item} />);
});

const OutputItem = memo(function OutputItem({ item }: { item: WorkflowOutputItem }) {
  return isInlineOutputItem(item) ? (
    <OutputItemContent item={item} />
  ) : (
    <OutputItemBlock item={item} />
  );
});
