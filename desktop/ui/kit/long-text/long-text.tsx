import { memo, useMemo, type ClipboardEvent, type CSSProperties } from "react";
import styles from "./long-text.module.css";
import { cutIntoBlocks } from "./text-blocks.ts";

/**
 * Stands in a `Well` or wherever else blanks and lines are kept. The browser lays out only the blocks that are
 * near the user's eyes, so that 10 MB open at once; each block is one text node.
 */
export const LongText = memo(function LongText({ text }: { text: string }) {
  const blocks = useMemo(() => cutIntoBlocks(text), [text]);
  if (blocks.length < 2) return text;
  return (
    <span className={styles.text} onCopy={copyAsWritten}>
      {blocks.map((block, place) => (
        <Block key={place} {...block} />
      ))}
    </span>
  );
});

const Block = memo(function Block({ text, lineCount }: { text: string; lineCount: number }) {
  return (
    <span className={styles.block} style={{ "--line-count": lineCount } as CSSProperties}>
      {text}
    </span>
  );
});

/** The browser would end a line where a block ends. */
function copyAsWritten(event: ClipboardEvent<HTMLElement>): void {
  const range = document.getSelection()?.getRangeAt(0);
  if (!range || !event.currentTarget.contains(range.commonAncestorContainer)) return;
  event.clipboardData.setData("text/plain", range.toString());
  event.preventDefault();
}
