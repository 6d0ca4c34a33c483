import "@fontsource-variable/figtree/wght-italic.css";
import { useState } from "react";
import { readMarkdownBlocks, type MarkdownBlocks } from "./blocks.ts";
import { MarkdownToken } from "./markdown-token.tsx";
import styles from "./markdown.module.css";

export default function MarkdownBody({ content }: { content: string }) {
  const [read] = useState(createReader);
  return (
    <div className={styles.body}>
      {read(content).map((token, place) => (
        <MarkdownToken key={place} token={token} />
      ))}
    </div>
  );
}

/** Remembers what it has read, for a text that grows. */
function createReader(): (text: string) => MarkdownBlocks["blocks"] {
  let known: MarkdownBlocks | undefined;
  return (text) => (known = readMarkdownBlocks(text, known)).blocks;
}
