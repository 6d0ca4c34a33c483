/**
 * A double click belongs to what its first half has hit. By the second half something else may stand there: the
 * next question, or "Cancel" in the place of "Send". The same button may also mean something else by then:
 * "Accept" what "Check" has found. The rows of a wheel are no buttons: each press turns it further.
 */
const PRESSABLE = "button, a, summary, label, input";

interface Press {
  hit: Element | null;
  name?: string | null;
}

/** The last presses, the newest first. The browser counts up to three clicks as one. */
let presses: Press[] = [];

function findPressable(target: EventTarget | null): Element | null {
  const element = (target as Element).closest(PRESSABLE);
  return element instanceof HTMLLabelElement ? element.control : element;
}

/** What the user reads on it. A name for screen readers also tells what is chosen, as that of a calendar's day. */
function readName(element: Element | null): string | null | undefined {
  return element?.textContent || element?.ariaLabel;
}

// Of a press on a disabled button there is no more than this: the next one may find it enabled.
document.addEventListener(
  "pointerdown",
  ({ target }) => {
    const hit = findPressable(target);
    presses = [{ hit, name: readName(hit) }, ...presses.slice(0, 2)];
  },
  true,
);

// It counts clicks at one place alone. Those of keys and screen readers are not counted.
document.addEventListener(
  "click",
  (event) => {
    const { detail, target } = event;
    const hit = findPressable(target);
    if (detail < 2 || !hit) return;
    const first = presses[Math.min(detail, 3) - 1];
    if (hit === first?.hit && readName(hit) === first.name) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);
