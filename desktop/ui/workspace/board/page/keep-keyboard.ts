import { focusWithoutScrolling } from "../../../kit/focus/index.ts";

/**
 * Lets a frame have the keyboard only by a press in it or by Tab. The browser allows its scripts to take it for
 * some seconds after a press there, also when a password is typed in the page by then. Answers how to ask whether
 * the frame has ever had it.
 */
export function keepKeyboardFrom(frame: HTMLIFrameElement, signal: AbortSignal): () => boolean {
  /** Has the keyboard in the page, or had it last. */
  let holder: Element | undefined;
  let hasHadKeyboard = false;
  let isPressing = false;

  function hold(element: Element): void {
    holder = element;
    hasHadKeyboard ||= element === frame;
  }

  /** Showing the choices of an input uses up what the last press allows, in every frame. This one has none. */
  function endWhatPressAllows(): void {
    if (navigator.userActivation.isActive) document.createElement("input").showPicker();
  }

  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ) => window.addEventListener(type, listener, { capture: true, signal });

  // On the way from the frame to the page: what the next press there allows is left to the page.
  listen("pointermove", () => {
    if (document.activeElement === frame) endWhatPressAllows();
  });
  listen("pointerdown", ({ target }) => {
    const pressed = target as Element;
    // Some systems tell the end of a press on a select to its list alone.
    isPressing = !pressed.matches("select");
    if (pressed.matches(":read-write")) endWhatPressAllows();
  });
  for (const type of ["pointerup", "pointercancel", "contextmenu"] as const) {
    listen(type, () => (isPressing = false));
  }
  listen("keydown", ({ key, ctrlKey, metaKey }) => {
    if (/^\S$/.test(key) && !ctrlKey && !metaKey) endWhatPressAllows();
  });
  listen("focusin", ({ target }) => {
    const focused = target as Element;
    const isByKey = holder === frame && !isPressing;
    if (isByKey || focused.matches(":read-write")) endWhatPressAllows();
    // Also the frame, by a press on it that the browser still counts as one in the page.
    hold(focused);
  });

  // A frame that was faster gives the keyboard back.
  listen("blur", (event) => {
    if (event.target !== window || document.activeElement !== frame || holder === frame) return;
    if (navigator.userActivation.isActive && !isPressing) {
      hold(frame);
      return;
    }
    // For menus and dialogs it would be a press beside them, which closes them.
    event.stopImmediatePropagation();
    setTimeout(() => {
      // Where the page has given it the keyboard, the frame is the holder by now.
      if (document.activeElement !== frame || holder === frame) return;
      frame.blur();
      focusWithoutScrolling(holder);
    });
  });
  return () => hasHadKeyboard;
}
