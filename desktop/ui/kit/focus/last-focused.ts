let lastFocused: Element | null = null;
document.addEventListener("focusin", ({ target }) => (lastFocused = target as Element));

/**
 * What has the focus. A control that was disabled a moment ago counts as well: some browsers take the focus from it
 * at once, others a frame later.
 */
export function readFocused(): Element | null {
  const focused = document.activeElement;
  return focused === document.body && lastFocused?.matches(":disabled") ? lastFocused : focused;
}
