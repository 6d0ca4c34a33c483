/**
 * A double click belongs to what its first half has hit. By the second half something else may stand there: the
 * next question, or "Cancel" in the place of "Send".
 */
const PRESSABLE = "button, a, summary, label, input, [role=option]";

/** What the last presses have hit, the newest first. The browser counts up to three clicks as one. */
let pressed: (Element | null)[] = [];

function findPressable(target: EventTarget | null): Element | null {
  const element = (target as Element).closest(PRESSABLE);
  return element instanceof HTMLLabelElement ? element.control : element;
}

// Of a press on a disabled button there is no more than this: the next one may find it enabled.
document.addEventListener(
  "pointerdown",
  ({ target }) => {
    pressed = [findPressable(target), ...pressed.slice(0, 2)];
  },
  true,
);

// It counts clicks at one place alone. Those of keys and screen readers are not counted.
document.addEventListener(
  "click",
  (event) => {
    const { detail, target } = event;
    const hit = findPressable(target);
    if (detail < 2 || !hit || hit === pressed[Math.min(detail, 3) - 1]) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);
