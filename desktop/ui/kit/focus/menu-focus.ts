import { useLayoutEffect } from "react";
import { focusWithoutScrolling, readMenuItems } from "./focusable.ts";
import { findNextPlace } from "./list-keys.ts";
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
      const items = readMenuItems(menu);
      const focused = items.findIndex((item) => item === document.activeElement);
      const next = findNextPlace(event.key, focused, items.length);
      if (next === undefined || items.length === 0) return;
      consume(event);
      focusWithoutScrolling(items[next]);
    },
  });
}
