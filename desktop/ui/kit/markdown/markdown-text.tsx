import type { MarkedToken } from "marked";
import { memo, useState } from "react";
import { readMarkdownBlocks } from "./blocks.ts";
import { Groups, type GroupProps } from "./groups.tsx";
import { MarkdownBlock } from "./markdown-token.tsx";
import styles from "./markdown.module.css";

export const MarkdownText = memo(function MarkdownText({ content }: { content: string }) {
  const { groups } = useGrowingText(content, readMarkdownBlocks);
  return (
    <div className={styles.body}>
      <Groups groups={groups} Group={BlockGroup} />
    </div>
  );
});

/** A text that grows changes its last blocks only; the groups before them are left alone. */
const BlockGroup = memo(function BlockGroup({ pieces }: GroupProps<MarkedToken>) {
  return (
    <div className={styles.group}>
      {pieces.map((token, place) => (
        <MarkdownBlock key={place} token={token} />
      ))}
    </div>
  );
});

/** Reads a text with a reader that goes on from where it was. */
export function useGrowingText<Reading>(
  text: string,
  read: (text: string, earlier?: Reading) => Reading,
): Reading {
  const [reader] = useState(() => {
    let known: Reading | undefined;
    return (next: string) => (known = read(next, known));
  });
  return reader(text);
}
