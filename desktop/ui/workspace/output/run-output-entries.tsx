import { memo } from "react";
import { ViewBoundary } from "../../kit/late-view/index.ts";
import { MarkdownContent } from "../../kit/markdown/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import type { RunOutputBlock } from "./blocks/index.ts";
import { NotShown, OutputSection } from "./column/index.ts";
import { OutputItemsContent, TimerRecordsContent } from "./items/index.ts";
import {
  PendingUserInputOutputCard,
  UserInputResolvedPanel,
  type UserInputActions,
} from "./questions/index.ts";

interface RunOutputEntriesProps extends UserInputActions {
  run?: LocalRunRecord | null;
  blocks: RunOutputBlock[];
}

/** What so many nodes have said stands in one section. */
const SECTION_NODES = 100;

/**
 * The entries of a run in sections, so that a new one costs the same behind 5,000 others. Each has its section by
 * its node, and keeps it when others come before it: what the user has opened or written in it stays.
 */
export function RunOutputEntries({ blocks, ...others }: RunOutputEntriesProps) {
  const sections = Map.groupBy(blocks, ({ order }) => Math.floor(order / SECTION_NODES));
  return [...sections].map(([place, members]) => (
    <Section key={place} blocks={members} {...others} />
  ));
}

const Section = memo(
  function Section({ blocks, ...others }: RunOutputEntriesProps) {
    return (
      <OutputSection>
        {blocks.map((block) => (
          <ViewBoundary key={block.key} fallback={<NotShown />}>
            {renderBlock(block, others)}
          </ViewBoundary>
        ))}
      </OutputSection>
    );
  },
  ({ blocks: known }, { blocks }) =>
    known.length === blocks.length &&
    // The question alone needs the run, and what can be done with it.
    blocks.every((block, place) => block === known[place] && block.type !== "pending-input"),
);

function renderBlock(block: RunOutputBlock, props: Omit<RunOutputEntriesProps, "blocks">) {
  switch (block.type) {
    case "items":
      return <OutputItemsContent items={block.items} />;
    case "markdown":
      return <MarkdownContent content={block.content} />;
    case "timer":
      return <TimerRecordsContent timers={[block.timer]} />;
    case "resolved-input":
      return <UserInputResolvedPanel resolved={block.resolved} />;
    case "pending-input":
      return (
        <PendingUserInputOutputCard
          run={props.run!}
          onSubmitUserInput={props.onSubmitUserInput}
          onCancelUserInput={props.onCancelUserInput}
        />
      );
  }
}
