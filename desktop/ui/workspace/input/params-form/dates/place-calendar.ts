import type { FloatingPlace } from "../../../../kit/overlays/index.ts";
import type { DateParamControl } from "../../../../model/params/index.ts";

/** From the edges of the window, and from the field. */
const EDGE = 12;
const GAP = 8;
/** In a narrower window the second month of a range is not shown. */
const TWO_MONTHS_FROM = 721;

/** Below its field, unless it has room only above it. */
export function placeCalendar(control: DateParamControl): FloatingPlace {
  return (anchor, window) => {
    const hasTwoMonths = control === "date-range" && window.width >= TWO_MONTHS_FROM;
    const width = Math.min(hasTwoMonths ? 694 : 352, window.width - 2 * EDGE);
    const left = Math.max(EDGE, Math.min(anchor.left, window.width - width - EDGE));
    const above = anchor.top - GAP - EDGE;
    const below = window.height - anchor.bottom - GAP - EDGE;
    const height = control === "datetime" ? 350 : 306;
    return below >= height || below >= above
      ? { left, width, maxHeight: below, top: anchor.bottom + GAP }
      : { left, width, maxHeight: above, bottom: window.height - anchor.top + GAP };
  };
}
