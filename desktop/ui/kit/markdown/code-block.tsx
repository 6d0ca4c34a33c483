import { useEffect, useState } from "react";
import { LongText } from "../long-text/index.ts";
import { normalizeMarkdownCodeLanguage } from "./code-languages.ts";
import type { CodePiece } from "./highlight.ts";
import styles from "./code-block.module.css";

interface CodeBlockProps {
  code: string;
  /** What stands behind the opening marks. */
  info?: string;
  /** A block that still grows would be coloured again with each piece. */
  isClosed: boolean;
}

export function CodeBlock({ code, info, isClosed }: CodeBlockProps) {
  const pieces = useHighlightedCode(code, info, isClosed);
  return (
    <pre>
      <code>{pieces ? <ColouredCode pieces={pieces} /> : <LongText text={code} />}</code>
    </pre>
  );
}

/** One element that comes whole: to put thousands one by one into the page takes seconds. */
function ColouredCode({ pieces }: { pieces: CodePiece[] }) {
  return (
    <span>
      {pieces.map(({ text, colour }, place) =>
        colour ? (
          <span key={place} className={styles[colour]}>
            {text}
          </span>
        ) : (
          text
        ),
      )}
    </span>
  );
}

/** Colouring more than this would hold up the page, and nobody reads it here. */
const MAX_LENGTH = 100_000;

let highlighter: Promise<typeof import("./highlight.ts")> | undefined;

/** Each import looks through the whole page for what it needs. */
function loadHighlighter() {
  return (highlighter ??= import("./highlight.ts"));
}

/** None until the browser has had time for it; a text with many blocks is there before their colours. */
function useHighlightedCode(
  code: string,
  info: string | undefined,
  isClosed: boolean,
): CodePiece[] | undefined {
  const [answer, setAnswer] = useState<{ code: string; pieces: CodePiece[] }>();
  const isColoured = isClosed && code.length <= MAX_LENGTH;
  const language = isColoured ? normalizeMarkdownCodeLanguage(info) : undefined;

  useEffect(() => {
    if (!language) return undefined;
    let idle = 0;
    let isWanted = true;
    loadHighlighter()
      .then(({ highlightCode }) => {
        if (!isWanted) return;
        idle = requestIdleCallback(() => {
          setAnswer({ code, pieces: highlightCode(code, language) });
        });
      })
      .catch(() => {
        // The code stays as it is, without colours.
      });
    return () => {
      isWanted = false;
      cancelIdleCallback(idle);
    };
  }, [code, language]);

  return language && answer?.code === code ? answer.pieces : undefined;
}
