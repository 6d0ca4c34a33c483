import type { FloatingPlace } from "../../../kit/overlays/index.ts";

/** From the window's edge, and from the badge. */
const EDGE = 12;
const GAP = 10;
const MAX_WIDTH = 340;
const MIN_HEIGHT = 220;
const MAX_HEIGHT = 420;
/** With less room than this below the badge, the card looks for more above it. */
const ENOUGH_ROOM = 250;

/** A card beside its badge: it shares the left edge with that of a project, and the right one with the user's. */
export function placeIntroCard(align: "start" | "end"): FloatingPlace {
  return (badge, window) => {
    const width = Math.min(MAX_WIDTH, window.width - 2 * EDGE);
    const preferred = align === "start" ? badge.left : badge.right - width;
    const left = Math.min(Math.max(EDGE, preferred), Math.max(EDGE, window.width - width - EDGE));
    const below = window.height - badge.bottom - EDGE - GAP;
    const above = badge.top - EDGE - GAP;
    const isAbove = below < ENOUGH_ROOM && above > below;
    const room = isAbove ? above : below;
    const maxHeight = Math.max(MIN_HEIGHT, Math.min(MAX_HEIGHT, room));
    return isAbove
      ? { left, width, maxHeight, bottom: Math.max(EDGE, window.height - badge.top + GAP) }
      : {
          left,
          width,
          maxHeight,
          top: Math.min(window.height - EDGE - maxHeight, badge.bottom + GAP),
        };
  };
}
