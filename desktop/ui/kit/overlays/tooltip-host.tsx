import { useEffect, useRef } from "react";
import styles from "./tooltip.module.css";

/** Shorter than the browser waits with its own. */
const DELAY_MS = 400;
/** Below something so tall, the text would be far from the pointer. */
const TALL_PX = 160;
/** Between the element and the text. */
const GAP_PX = 6;

/**
 * Shows every `title` of the page in the page's look, for the pointer and for the keyboard, unless it says what
 * can be read there anyway. It stays while the pointer is over it, so that it can be read enlarged; a press goes to
 * what lies below. Stands once in the page. Meanwhile the element is without the attribute, or the browser would
 * show it, too.
 */
export function TooltipHost() {
  const tooltip = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const box = tooltip.current!;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isKeyPressed = false;
    let isPointerOnBox = false;
    let shown: { element: Element; title: string } | undefined;

    function hide(): void {
      clearTimeout(timer);
      if (!shown) return;
      // The element may have got another title meanwhile.
      if (!shown.element.hasAttribute("title")) shown.element.setAttribute("title", shown.title);
      shown = undefined;
      box.hidePopover();
    }

    function show(element: HTMLElement): void {
      const title = element.title.trim();
      if (!title || !element.checkVisibility()) return;
      shown = { element, title: element.title };
      element.removeAttribute("title");
      if (isReadable(element, title)) return;
      box.textContent = title;
      box.toggleAttribute("data-beside", element.offsetHeight > TALL_PX);
      box.showPopover({ source: element });
    }

    function follow({ target }: Event): void {
      if (!(target instanceof Element) || shown?.element.contains(target)) return;
      hide();
      // The title of a frame is its name, for those who can't see it.
      const element = target.closest<HTMLElement>("[title]:not(iframe)");
      if (element) timer = setTimeout(show, DELAY_MS, element);
    }

    /** What lies below the text is asked about as soon as the pointer leaves that. */
    function followPointer(event: PointerEvent): void {
      const wasOnBox = isPointerOnBox;
      isPointerOnBox = box.matches(":popover-open") && isNear(box, event);
      if (!isPointerOnBox && (wasOnBox || event.type === "pointerover")) follow(event);
    }

    /** What takes the focus because something opened or closed was not asked about. */
    function followKeys(event: Event): void {
      if (isKeyPressed) follow(event);
    }

    function notePress(): void {
      hide();
      isKeyPressed = true;
      setTimeout(() => (isKeyPressed = false));
    }

    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    document.addEventListener("pointerover", followPointer, options);
    document.addEventListener("pointermove", followPointer, options);
    document.addEventListener("keydown", notePress, options);
    document.addEventListener("focusin", followKeys, options);
    for (const event of ["pointerdown", "scroll", "focusout"]) {
      document.addEventListener(event, hide, options);
    }
    // Not in the capture phase, in which it would hear of every element that is left.
    document.documentElement.addEventListener("pointerleave", hide, { signal: listening.signal });
    return () => {
      hide();
      listening.abort();
    };
  }, []);

  return <div ref={tooltip} popover="manual" role="tooltip" className={styles.tooltip} />;
}

/** Whether the pointer is over the text or on its way to it. */
function isNear(box: HTMLElement, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = box.getBoundingClientRect();
  return (
    clientX >= left - GAP_PX &&
    clientX <= right + GAP_PX &&
    clientY >= top - GAP_PX &&
    clientY <= bottom + GAP_PX
  );
}

/** Whether the element, or a part of it, says just that, and all of it can be seen. */
function isReadable(element: HTMLElement, title: string): boolean {
  const parts = [element, ...element.querySelectorAll<HTMLElement>("*")];
  const saying = parts.filter(({ innerText }) => innerText?.trim() === title);
  return saying.length > 0 && !saying.some(isCut);
}

/** Whether a part of its text can't be seen: behind the ellipsis, or on a line below its edge. */
function isCut({ scrollWidth, clientWidth, scrollHeight, clientHeight }: HTMLElement): boolean {
  return scrollWidth > clientWidth || scrollHeight > clientHeight + 8;
}
