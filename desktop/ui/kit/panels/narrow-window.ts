import { useState, useSyncExternalStore } from "react";

interface PanelVisibility {
  hidden: boolean;
  onHiddenChange(hidden: boolean): void;
}

/**
 * In a window that has no room for a panel beside the page, as with large type, the panel is hidden until the user
 * shows it. That isn't kept: with more room, the panel is as it was left.
 */
export function useHiddenInNarrowWindow(kept: PanelVisibility): PanelVisibility {
  const isNarrow = useSyncExternalStore(watchWidth, isWindowNarrow);
  const [isShown, setIsShown] = useState(false);
  if (!isNarrow) return kept;
  return { hidden: !isShown, onHiddenChange: (isHidden) => setIsShown(!isHidden) };
}

export function isWindowNarrow(): boolean {
  return matchMedia("(width <= 640px)").matches;
}

function watchWidth(onChange: () => void): () => void {
  window.addEventListener("resize", onChange);
  return () => window.removeEventListener("resize", onChange);
}
