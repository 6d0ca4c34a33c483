import { useEffect, useReducer } from "react";
import { useGrowingText } from "./markdown-text.tsx";

/** So many characters are drawn at once. */
const STEP = 50_000;
/** What ends an embedded picture, of which nothing can be seen before. Its letters may be broken over lines. */
const PICTURE_END = /[^\w%!'()*+./=~\n-]|\n(?![\w+/]{60})/;

/**
 * As much of a text as can be drawn now; the rest follows within a few frames. Its beginning is there at once, and
 * the page answers meanwhile. A text that streams in smaller pieces is always whole.
 */
export function useGradualText(text: string): string {
  const shown = useGrowingText(text, readMore);
  const [, drawMore] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (shown.length === text.length) return undefined;
    const frame = requestAnimationFrame(drawMore);
    return () => cancelAnimationFrame(frame);
  }, [shown, text]);
  return shown;
}

function readMore(text: string, earlier = ""): string {
  const start = (text.startsWith(earlier) ? earlier.length : 0) + STEP;
  const length = text.slice(start).search(PICTURE_END);
  return length === -1 ? text : text.slice(0, start + length + 1);
}
