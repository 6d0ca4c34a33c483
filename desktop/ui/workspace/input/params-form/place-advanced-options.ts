import type { FloatingPlace } from "../../../kit/overlays/index.ts";

/** From the edges of the window, and from what opened it. */
const EDGE = 12;
const GAP = 8;

/** Above its button, where composers have their room, unless there is too little of it. */
export const placeAdvancedOptions: FloatingPlace = (anchor, { width: windowWidth, height }) => {
  const width = Math.min(336, Math.max(240, windowWidth - 2 * EDGE));
  const left = Math.max(EDGE, Math.min(anchor.left, windowWidth - width - EDGE));
  const above = anchor.top - GAP - EDGE;
  const below = height - anchor.bottom - GAP - EDGE;
  const isAbove = above >= 180 || above >= below;
  const maxHeight = Math.max(160, Math.min(320, isAbove ? above : below));
  return {
    left,
    width,
    maxHeight,
    ...(isAbove
      ? { bottom: Math.max(EDGE, height - anchor.top + GAP) }
      : { top: Math.min(height - EDGE - maxHeight, anchor.bottom + GAP) }),
  };
};
