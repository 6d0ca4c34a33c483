import { useEffect, useRef, useState, type PointerEvent } from "react";
import { followPointer } from "../../kit/panels/index.ts";

const DIAGRAM_DETAIL_DEFAULT_HEIGHT = 260;
const DIAGRAM_DETAIL_MIN_HEIGHT = 180;
const DIAGRAM_DETAIL_MAX_HEIGHT = 620;

/** The height of the details below the canvas, which the user drags by their upper edge. */
export function useDetailHeight() {
  const [height, setHeight] = useState(DIAGRAM_DETAIL_DEFAULT_HEIGHT);
  const endResize = useRef<() => void>(undefined);
  useEffect(() => () => endResize.current?.(), []);

  function startResize(event: PointerEvent): void {
    endResize.current = followPointer(event, {
      onMove: (_x, y) =>
        setHeight(
          Math.min(DIAGRAM_DETAIL_MAX_HEIGHT, Math.max(DIAGRAM_DETAIL_MIN_HEIGHT, height - y)),
        ),
    });
  }
  return { height, startResize };
}
