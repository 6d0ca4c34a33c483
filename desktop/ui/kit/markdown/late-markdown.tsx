import { lazy, Suspense } from "react";
import { LongText } from "../long-text/index.ts";
import styles from "./markdown.module.css";

export interface MarkdownProps {
  content: string;
  /**
   * Finds what an image shows, by its address as the text has it: another address, nothing to show it as it
   * is, or null where there is none. Addresses that lead to a server ask the user without it.
   */
  resolveImageSrc?(source: string): Promise<string | null | undefined>;
  /** "manual" shows every image only after a click. */
  imageLoadingMode?: "auto" | "manual";
}

/** As it was written. */
function PlainText({ content }: MarkdownProps) {
  return (
    <div className={styles.plain}>
      <LongText text={content} />
    </div>
  );
}

/** Takes about the room of the text that is to come. Nobody sees its marks. */
function ComingText(props: MarkdownProps) {
  return (
    <div className={styles.coming}>
      <PlainText {...props} />
    </div>
  );
}

const loadViews = () =>
  // The application may have been updated since this page began: its files are gone then.
  import("./markdown-views.tsx").catch(() => ({ Body: PlainText, Content: PlainText }));

const Body = lazy(async () => ({ default: (await loadViews()).Body }));

/** `MarkdownContent` for what is shown only together with its text: the `Suspense` around it waits for both. */
export const LateMarkdownContent = lazy(async () => ({ default: (await loadViews()).Content }));

/** Text with the marks of Markdown. */
export function MarkdownBody(props: MarkdownProps) {
  return (
    <Suspense fallback={<ComingText {...props} />}>
      <Body {...props} />
    </Suspense>
  );
}

/** The same with blocks that the user opens, written as `details` and `summary` in lines of their own. */
export function MarkdownContent(props: MarkdownProps) {
  return (
    <Suspense fallback={<ComingText {...props} />}>
      <LateMarkdownContent {...props} />
    </Suspense>
  );
}
