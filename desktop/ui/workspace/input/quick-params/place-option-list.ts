import type { FloatingPlace } from "../../../kit/overlays/index.ts";

/** Kept free at the edges of the window. */
const EDGE = 12;

/** Always above its chip, which stands at the foot of a composer. */
export const placeOptionList: FloatingPlace = (anchor, window) => {
  const width = Math.min(320, Math.max(240, window.width - 2 * EDGE));
  return {
    width,
    left: Math.max(EDGE, Math.min(anchor.left, window.width - width - EDGE)),
    bottom: Math.max(EDGE, window.height - anchor.top + 8),
    maxHeight: Math.max(120, Math.min(320, anchor.top - 20)),
  };
};
