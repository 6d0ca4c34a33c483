/** What opens above the page. */
export const OVERLAYS = "dialog, [popover]";

const focusableSelector = [
  "a[href]",
  "summary",
  "button:not([disabled])",
  "select:not([disabled])",
  "textarea:not([disabled])",
  'input:not([disabled]):not([type="hidden"])',
  '[contenteditable="true"]',
  '[tabindex]:not([tabindex="-1"])',
].join(", ");

const menuItemSelector = ["menuitem", "menuitemcheckbox", "menuitemradio"]
  .map((role) => `[role="${role}"]:not([aria-disabled="true"])`)
  .join(", ");

/** Also what a narrow window does not draw can't be reached. */
export function isAvailableFocusTarget(
  element: Element | null | undefined,
): element is HTMLElement {
  return (
    element instanceof HTMLElement &&
    element.isConnected &&
    !element.matches(":disabled") &&
    !element.closest('[hidden], [inert], [aria-hidden="true"]') &&
    element.checkVisibility()
  );
}

/** Takes the first of them that can have it; without one, the focus stays where it is. */
export function focusWithoutScrolling(...elements: (Element | null | undefined)[]): void {
  elements.find(isAvailableFocusTarget)?.focus({ preventScroll: true });
}

export function readMenuItems(menu: Element): HTMLElement[] {
  return [...menu.querySelectorAll(menuItemSelector)].filter(isAvailableFocusTarget);
}

/**
 * Where the Tab key stops. Of radio buttons that belong together it is one: the chosen, or the first. The browser
 * also stops at text that scrolls, where nothing else in it can have the focus.
 */
export function readTabStops(container: Element): HTMLElement[] {
  const elements = [...container.querySelectorAll(`${focusableSelector}, [data-scroller]`)]
    .filter(isAvailableFocusTarget)
    .filter((element) => element.tabIndex >= 0 || isScrollingText(element));
  return elements.filter((element) => {
    if (!isRadio(element)) return true;
    const group = elements.filter(isRadio).filter(({ name }) => name === element.name);
    return element === (group.find(({ checked }) => checked) ?? group[0]);
  });
}

function isScrollingText(element: Element): boolean {
  return (
    element.matches("[data-scroller]") &&
    element.scrollHeight > element.clientHeight &&
    !element.querySelector(focusableSelector)
  );
}

function isRadio(element: Element): element is HTMLInputElement {
  return element.matches("input[type=radio]");
}
