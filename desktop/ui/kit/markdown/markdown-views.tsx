import "@fontsource-variable/figtree/wght-italic.css";
import { memo } from "react";
import { DetailsBlock } from "./details-block.tsx";
import { Groups, type GroupProps } from "./groups.tsx";
import { MarkdownImages } from "./images.tsx";
import type { MarkdownProps } from "./late-markdown.tsx";
import { MarkdownText, useGrowingText } from "./markdown-text.tsx";
import styles from "./markdown.module.css";
import { readMarkdownSegments, type MarkdownSegment } from "./segments.ts";
import { useGradualText } from "./use-gradual-text.ts";

export function Body({ content, ...images }: MarkdownProps) {
  const shown = useGradualText(content);
  return (
    <MarkdownImages {...images}>
      <MarkdownText content={shown} />
    </MarkdownImages>
  );
}

export function Content({ content, ...images }: MarkdownProps) {
  const { groups } = useGrowingText(useGradualText(content), readMarkdownSegments);
  return (
    <MarkdownImages {...images}>
      <Groups groups={groups} Group={SegmentGroup} />
    </MarkdownImages>
  );
}

const SegmentGroup = memo(function SegmentGroup({ pieces }: GroupProps<MarkdownSegment>) {
  return (
    <div className={styles.group}>
      {pieces.map((segment, place) =>
        segment.type === "markdown" ? (
          <MarkdownText key={`${place}-markdown`} content={segment.content} />
        ) : (
          <DetailsBlock key={`${place}-details`} {...segment} />
        ),
      )}
    </div>
  );
});
