import { useLayoutEffect } from "react";
import { focusWithoutScrolling, readMenuItems } from "./focusable.ts";
import { consume, useOverlayFocus, type OverlayFocusOptions } from "./overlay-focus.ts";

/** The keyboard in a menu: arrows walk its items, Tab leaves it. */
export function useMenuFocus(options: OverlayFocusOptions): void {
  const { containerRef } = options;

  // A menu is one stop of the Tab key: the item that has the focus. Before the first one gets it.
  useLayoutEffect(() => {
    const menu = containerRef.current!;
    const moveTabStop = ({ target }: FocusEvent) => {
      for (const item of readMenuItems(menu)) item.tabIndex = item === target ? 0 : -1;
    };
    menu.addEventListener("focusin", moveTabStop);
    return () => menu.removeEventListener("focusin", moveTabStop);
  }, [containerRef]);

  useOverlayFocus(options, {
    readElements: readMenuItems,
    onKey(event, menu, leave) {
      if (event.key === "Tab") {
        leave();
        return;
      }
      const item = findNextMenuItem(event.key, readMenuItems(menu));
      if (!item) return;
      consume(event);
      focusWithoutScrolling(item);
    },
  });
}

function findNextMenuItem(key: string, items: HTMLElement[]): HTMLElement | undefined {
  const place = items.findIndex((item) => item === document.activeElement);
  switch (key) {
    case "Home":
      return items[0];
    case "End":
      return items.at(-1);
    case "ArrowDown":
      return items[place + 1] ?? items[0];
    case "ArrowUp":
      return items[place - 1] ?? items.at(-1);
    default:
      return undefined;
  }
}
