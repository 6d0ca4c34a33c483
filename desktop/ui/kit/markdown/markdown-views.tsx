import "@fontsource-variable/figtree/wght-italic.css";
import { memo } from "react";
import { group } from "./blocks.ts";
import { DetailsBlock } from "./details-block.tsx";
import { MarkdownImages } from "./images.tsx";
import type { MarkdownProps } from "./late-markdown.tsx";
import { MarkdownText, useGrowingText } from "./markdown-text.tsx";
import styles from "./markdown.module.css";
import { readMarkdownSegments, type MarkdownSegment } from "./segments.ts";

export function Body({ content, ...images }: MarkdownProps) {
  return (
    <MarkdownImages {...images}>
      <MarkdownText content={content} />
    </MarkdownImages>
  );
}

/** So many pieces are drawn, and laid out by the browser, as one. */
const GROUP_SIZE = 24;

export function Content({ content, ...images }: MarkdownProps) {
  const { segments } = useGrowingText(content, readMarkdownSegments);
  return (
    <MarkdownImages {...images}>
      {group(segments, GROUP_SIZE).map((pieces, place) => (
        <SegmentGroup key={place} segments={pieces} />
      ))}
    </MarkdownImages>
  );
}

const SegmentGroup = memo(
  function SegmentGroup({ segments }: { segments: MarkdownSegment[] }) {
    return (
      <div className={styles.group}>
        {segments.map((segment, place) =>
          segment.type === "markdown" ? (
            <MarkdownText key={`${place}-markdown`} content={segment.content} />
          ) : (
            <DetailsBlock key={`${place}-details`} {...segment} />
          ),
        )}
      </div>
    );
  },
  ({ segments: known }, { segments }) =>
    known.length === segments.length &&
    known.every((segment, place) => segment === segments[place]),
);
