import { useLayoutEffect, type RefObject } from "react";
import { SharedHighlight } from "./shared-highlight.ts";
import { findFirst, TextNodes } from "./text-nodes.ts";

interface Matches {
  /** Where they begin, in the order of the text. */
  places: number[];
  length: number;
  activeIndex: number;
}

/**
 * Marks the matches in a pane that scrolls, and keeps the active one in the middle of it. A long text may have
 * a hundred thousand: only those near the user's eyes are marked.
 */
export function useMatchHighlights(
  paneRef: RefObject<HTMLElement | null>,
  { places, length, activeIndex }: Matches,
): void {
  useLayoutEffect(() => {
    if (places.length === 0) return undefined;
    const pane = paneRef.current!;
    const text = new TextNodes(pane);
    const highlight = new SharedHighlight("diagnostic-match", 0);

    function markMatchesInSight(): void {
      const { top, bottom, height } = pane.getBoundingClientRect();
      const [start, end] = text.findPartBetween(top - height, bottom + height);
      const findMatch = (from: number) =>
        findFirst(places.length, (index) => places[index]! >= from);
      const inSight = places.slice(findMatch(start - length + 1), findMatch(end));
      highlight.mark(inSight.map((place) => text.createRange(place, place + length)));
    }

    markMatchesInSight();
    const observer = new ResizeObserver(markMatchesInSight);
    observer.observe(pane);
    pane.addEventListener("scroll", markMatchesInSight);
    return () => {
      observer.disconnect();
      pane.removeEventListener("scroll", markMatchesInSight);
      highlight.mark([]);
    };
  }, [paneRef, places, length]);

  const activePlace = places[activeIndex];
  useLayoutEffect(() => {
    if (activePlace === undefined) return undefined;
    const pane = paneRef.current!;
    const range = new TextNodes(pane).createRange(activePlace, activePlace + length);
    const highlight = new SharedHighlight("diagnostic-active-match", 1);
    highlight.mark([range]);
    const endScroll = scrollToMiddle(pane, range);
    return () => {
      endScroll();
      highlight.mark([]);
    };
  }, [paneRef, places, activePlace, length]);
}

/** What nobody has seen yet has only a guessed height, so that the way is measured anew for a few frames. */
const FRAMES_UNTIL_MEASURED = 6;

/** The function that is given back ends it. */
function scrollToMiddle(
  pane: HTMLElement,
  { startContainer, startOffset }: StaticRange,
): () => void {
  const letter = new Range();
  letter.setStart(startContainer, startOffset);
  letter.setEnd(startContainer, startOffset + 1);
  let framesLeft = FRAMES_UNTIL_MEASURED;
  let nextFrame = 0;
  function scroll(): void {
    const [match, view] = [letter.getBoundingClientRect(), pane.getBoundingClientRect()];
    pane.scrollTop += match.top + match.height / 2 - (view.top + view.height / 2);
    framesLeft -= 1;
    if (framesLeft > 0) nextFrame = requestAnimationFrame(scroll);
  }
  scroll();
  return () => cancelAnimationFrame(nextFrame);
}
