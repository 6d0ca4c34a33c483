import type { MarkedToken } from "marked";
import { memo, useState, type ReactNode } from "react";
import { group, readMarkdownBlocks } from "./blocks.ts";
import { MarkdownToken } from "./markdown-token.tsx";
import styles from "./markdown.module.css";

export const MarkdownText = memo(function MarkdownText({ content }: { content: string }) {
  const { groups } = useGrowingText(content, readMarkdownBlocks);
  return (
    <div className={styles.body}>
      {inSections(groups.map((blocks, place) => <BlockGroup key={place} blocks={blocks} />))}
    </div>
  );
});

/** A text that grows changes its last blocks only; the groups before them are left alone. */
const BlockGroup = memo(function BlockGroup({ blocks }: { blocks: MarkedToken[] }) {
  return (
    <div className={styles.group}>
      {blocks.map((token, place) => (
        <MarkdownToken key={place} token={token} />
      ))}
    </div>
  );
});

const SECTION_SIZE = 24;

/**
 * The groups of a long text in groups themselves: the browser looks at each of those that stand side by side
 * whenever the text grows. The first ones always stand for themselves, so that what is drawn stays where it is.
 */
export function inSections(groups: ReactNode[]): ReactNode[] {
  const sections = group(groups.slice(SECTION_SIZE), SECTION_SIZE);
  return [
    ...groups.slice(0, SECTION_SIZE),
    ...sections.map((members, place) => (
      <div key={`section-${place}`} className={styles.section}>
        {members}
      </div>
    )),
  ];
}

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
