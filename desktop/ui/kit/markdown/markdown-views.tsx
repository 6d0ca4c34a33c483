import "@fontsource-variable/figtree/wght-italic.css";
import { memo } from "react";
import { DetailsBlock } from "./details-block.tsx";
import { MarkdownImages } from "./images.tsx";
import type { MarkdownProps } from "./late-markdown.tsx";
import { inSections, MarkdownText, useGrowingText } from "./markdown-text.tsx";
import styles from "./markdown.module.css";
import { readMarkdownSegments, type MarkdownSegment } from "./segments.ts";

export function Body({ content, ...images }: MarkdownProps) {
  return (
    <MarkdownImages {...images}>
      <MarkdownText content={content} />
    </MarkdownImages>
  );
}

export function Content({ content, ...images }: MarkdownProps) {
  const { groups } = useGrowingText(content, readMarkdownSegments);
  return (
    <MarkdownImages {...images}>
      {inSections(
        groups.map((segments, place) => <SegmentGroup key={place} segments={segments} />),
      )}
    </MarkdownImages>
  );
}

const SegmentGroup = memo(function SegmentGroup({ segments }: { segments: MarkdownSegment[] }) {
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
});
