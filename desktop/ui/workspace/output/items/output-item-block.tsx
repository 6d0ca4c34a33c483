/*
 * Gives an output item one of three looks: a failure notice, a row in the words of the coding
 * agent's presentation, or a row with the item's own title and icon. The item is localized first,
 * and titles and contents come from that form, while the checks for a failure and for more to say
 * get the item as it came.
 */
import { resolveDetailsSummaryIcon } from "../../../kit/markdown/index.ts";
import {
  formatOutputText,
  hasMoreToSay,
  isFailureOutputItem,
  localizeOutputItem,
  type WorkflowOutputItem,
} from "../../../model/output/index.ts";
import {
  OpenCodeOutputPresentationContent,
  resolveOpenCodeOutputPresentation,
} from "../coding-agent/index.ts";
import { CollapsedRow, Failure, type RowStatus } from "../column/index.ts";
import { OutputItemContent } from "./output-item-content.tsx";

/** An item with a title or a look of its own. */
export function OutputItemBlock({ item }: { item: WorkflowOutputItem }) {
  const localized = localizeOutputItem(item);
  const { title, content, icon, metadata, collapsed } = localized;
  if (isFailureOutputItem(item)) {
    return (
      <Failure title={title} reason={hasMoreToSay(item) ? formatOutputText(content) : undefined} />
    );
  }
  const presentation = resolveOpenCodeOutputPresentation(localized);
  const summary = resolveDetailsSummaryIcon(icon, title);
  return (
    <CollapsedRow
      Icon={presentation?.Icon ?? summary.Icon}
      title={presentation?.title ?? summary.title}
      status={presentation?.status ?? readStatus(metadata?.status)}
      activityKind={presentation?.kind}
      defaultOpen={!collapsed}
    >
      {renderBody()}
    </CollapsedRow>
  );

  function renderBody() {
    if (!presentation) {
      return hasMoreToSay(item) ? <OutputItemContent item={localized} /> : undefined;
    }
    // Without children the row has nothing to open.
    if (!presentation.expandable) return undefined;
    return <OpenCodeOutputPresentationContent presentation={presentation} />;
  }
}

/**
 * The type rejects a word that RowStatus doesn't have, but it doesn't notice one missing here,
 * which readStatus would then turn into undefined.
 */
const STATUSES: RowStatus[] = ["running", "success", "failed", "cleared"];

function readStatus(value: unknown): RowStatus | undefined {
  return STATUSES.find((status) => status === value);
}
