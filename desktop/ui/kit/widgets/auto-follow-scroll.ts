import { useCallback } from "react";

const THRESHOLD_PX = 2;

/**
 * For a scroll area whose one child grows: it stays at the end until the user scrolls up, and again
 * when they come back.
 */
export function useAutoFollowScroll(): (area: HTMLElement | null) => (() => void) | undefined {
  return useCallback((area) => {
    if (!area?.firstElementChild) return undefined;
    let isFollowing = true;
    let lastTop = 0;
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = area;
      if (scrollHeight - scrollTop - clientHeight <= THRESHOLD_PX) isFollowing = true;
      // The content may have grown since our own step down; only the user goes up.
      else if (scrollTop < lastTop) isFollowing = false;
      lastTop = scrollTop;
    };
    const observer = new ResizeObserver(() => {
      if (isFollowing) area.scrollTop = area.scrollHeight;
    });
    observer.observe(area);
    observer.observe(area.firstElementChild);
    area.addEventListener("scroll", onScroll);
    return () => {
      observer.disconnect();
      area.removeEventListener("scroll", onScroll);
    };
  }, []);
}
