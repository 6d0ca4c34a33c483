/**
 * Passes the wheel on from a pane to the pane around it. As a `ref`, it serves the element that scrolls:
 *
 *     <div ref={chainWheel}>…</div>
 *
 * A browser leaves a turn of the wheel with the pane in which it began, and what the pane has no room for is
 * lost.
 */
export function chainWheel(pane: HTMLElement | null): () => void {
  // React's own listeners can't keep the browser from scrolling.
  pane?.addEventListener("wheel", chainWheelAtVerticalBoundary, { passive: false });
  return () => pane?.removeEventListener("wheel", chainWheelAtVerticalBoundary);
}

function chainWheelAtVerticalBoundary(event: WheelEvent): void {
  const pane = event.currentTarget as HTMLElement;
  const { deltaY } = event;
  if (event.defaultPrevented || deltaY === 0 || !canScrollVertically(pane)) return;
  const end = pane.scrollHeight - pane.clientHeight;
  const rest =
    deltaY > 0
      ? Math.max(0, deltaY - (end - pane.scrollTop))
      : Math.min(0, deltaY + pane.scrollTop);
  const parent = rest === 0 ? undefined : findParentScrollableElement(pane);
  if (!parent) return;
  event.preventDefault();
  pane.scrollTop = deltaY > 0 ? end : 0;
  parent.scrollTop += rest;
}

function canScrollVertically({ scrollHeight, clientHeight }: Element): boolean {
  return scrollHeight > clientHeight;
}

function findParentScrollableElement({ parentElement }: Element): Element | undefined {
  if (!parentElement) return undefined;
  const scrolls =
    parentElement === document.scrollingElement ||
    /auto|scroll/.test(getComputedStyle(parentElement).overflowY);
  return scrolls && canScrollVertically(parentElement)
    ? parentElement
    : findParentScrollableElement(parentElement);
}
