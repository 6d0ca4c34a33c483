import { useLayoutEffect, useState, type RefObject } from "react";

/** Rows that are drawn above and below those in sight, so that scrolling shows no gap. */
const MARGIN = 12;

interface RowRange {
  first: number;
  /** The one after the last. */
  end: number;
}

/** The rows of a long list that are in sight. They are equally high; what stands around the list scrolls. */
export function useRowsInSight(list: RefObject<HTMLElement | null>, rowHeight: number): RowRange {
  const [range, setRange] = useState<RowRange>({ first: 0, end: 0 });
  useLayoutEffect(() => {
    const scroller = list.current!.parentElement!;
    function measure(): void {
      const hidden =
        scroller.getBoundingClientRect().top - list.current!.getBoundingClientRect().top;
      // In steps, so that most movements draw nothing.
      const first = Math.max(0, Math.floor(hidden / rowHeight / MARGIN) - 1) * MARGIN;
      const end = first + Math.ceil(scroller.clientHeight / rowHeight) + 3 * MARGIN;
      setRange((last) => (last.first === first && last.end === end ? last : { first, end }));
    }
    measure();
    scroller.addEventListener("scroll", measure, { passive: true });
    const observer = new ResizeObserver(measure);
    observer.observe(scroller);
    return () => {
      scroller.removeEventListener("scroll", measure);
      observer.disconnect();
    };
  }, [list, rowHeight]);
  return range;
}
