/**
 * Whenever what has the focus leaves the page, the nearest element around it that is still there takes its place,
 * so that the keyboard and screen readers go on there.
 */
import { isAvailableFocusTarget, OVERLAYS, readTabStops } from "./focusable.ts";

let lastFocused: Element | null = null;
/** Where that was: a range stays there when the element leaves the page, with all that it stood in. */
let place = new Range();
/** Where it was before it came into an overlay. */
const entrances = new WeakMap<Element, Range>();
/** Has the focus for an element that has left the page, until something else takes it. */
let heir: HTMLElement | undefined;
/** Whether it can have the focus for that time alone. */
let isTabIndexLent = false;

function dismissHeir(): void {
  if (isTabIndexLent) heir?.removeAttribute("tabindex");
  heir?.removeAttribute("data-ring-within");
  heir = undefined;
}

function remember(focused: Element): void {
  lastFocused = focused;
  if (focused === heir) return;
  dismissHeir();
  const overlay = focused.closest(OVERLAYS);
  if (overlay && !overlay.contains(place.startContainer)) {
    entrances.set(overlay, place.cloneRange());
  }
  place.setStart(focused, 0);
  place.collapse(true);
}

document.addEventListener("focusin", ({ target }) => remember(target as Element));

// All that the page hears of a frame that takes the focus is that it has lost its own.
window.addEventListener("blur", () => {
  if (document.activeElement instanceof HTMLIFrameElement) remember(document.activeElement);
});

// The focus of every press on plain text around it would be the heir's, and the keys would not scroll that text.
document.addEventListener("pointerdown", dismissHeir, true);

// Whoever presses beside everything has left it.
document.addEventListener("focusout", () => {
  queueMicrotask(() => {
    if (readFocused() === document.body && lastFocused?.isConnected) lastFocused = null;
  });
});

new MutationObserver(() => {
  if (lastFocused?.isConnected !== false) return;
  const overlay = lastFocused.closest(OVERLAYS);
  if (overlay && !overlay.isConnected) place = entrances.get(overlay)!;
  lastFocused = null;
  // Those who return the focus themselves go first, some of them only after the page has been drawn.
  requestAnimationFrame(() => requestAnimationFrame(inheritFocus));
}).observe(document, { childList: true, subtree: true });

function inheritFocus(): void {
  if (document.activeElement !== document.body) return;
  let nearest = place.startContainer as Element | null;
  while (nearest && !isAvailableFocusTarget(nearest)) nearest = nearest.parentElement;
  if (!nearest || nearest === document.body) return;
  heir = nearest;
  isTabIndexLent = !heir.hasAttribute("tabindex");
  if (isTabIndexLent) heir.tabIndex = -1;
  heir.toggleAttribute("data-ring-within", fillsView(heir));
  heir.focus({ preventScroll: true });
}

/** Whether a ring around it would be cut off. What scrolls cuts off its own, too, where it fades at its edges. */
function fillsView(element: HTMLElement): boolean {
  let view = element;
  while (view.parentElement && getComputedStyle(view).overflowX === "visible") {
    view = view.parentElement;
  }
  return element.offsetWidth >= view.clientWidth;
}

// On from the place itself: an heir may be as large as the page.
document.addEventListener("keydown", (event) => {
  if (event.key !== "Tab" || !heir || document.activeElement !== heir) return;
  const stops = readTabStops(heir.closest(OVERLAYS) ?? document.body);
  const next = event.shiftKey
    ? stops.findLast((stop) => place.comparePoint(stop, 0) < 0)
    : stops.find((stop) => place.comparePoint(stop, 0) > 0);
  if (!next) return;
  event.preventDefault();
  next.focus();
});

/**
 * What has the focus. A control that was disabled a moment ago counts as well: some browsers take the focus from it
 * at once, others a frame later.
 */
export function readFocused(): Element | null {
  const focused = document.activeElement;
  return focused === document.body && lastFocused?.matches(":disabled") ? lastFocused : focused;
}

/** Whether nobody has the focus, or only an heir, who leaves it to whoever knows a better place. */
export function isFocusFree(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || focused === heir;
}
