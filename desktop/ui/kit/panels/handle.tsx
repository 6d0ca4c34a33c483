import { useEffect, useRef, type ComponentProps, type KeyboardEvent } from "react";
import { joinClassNames } from "../theme/index.ts";
import { clampWidth } from "./clamp-width.ts";
import { startHandleDrag } from "./handle-drag.ts";
import styles from "./handle.module.css";

/** Released so much below its minimum, a panel hides. */
const HIDE_BELOW_MIN_PX = 32;
const STEP_PX = 16;
const LARGE_STEP_PX = 40;

interface PanelHandleProps extends ComponentProps<"div"> {
  label: string;
  width: number;
  minWidth: number;
  maxWidth: number;
  /** The edge of the panel at which it stands: "right" for a panel on the left. */
  resizeEdge: "left" | "right";
  onWidthChange(width: number): void;
  /** Absent for a panel that always shows. */
  onHide?(): void;
  /** With Shift. */
  largeStep?: number;
}

/** What the user drags, or moves with keys, to resize the panel beside it. */
export function PanelHandle(props: PanelHandleProps) {
  const { label, width, minWidth, maxWidth, resizeEdge, onWidthChange, onHide, ...rest } = props;
  const { largeStep = LARGE_STEP_PX, ...attributes } = rest;
  const endDrag = useRef<() => void>(undefined);
  useEffect(() => () => endDrag.current?.(), []);

  const outwards = resizeEdge === "right" ? 1 : -1;
  const report = (next: number) => onWidthChange(clampWidth(next, minWidth, maxWidth));

  function resolveKey({ key, shiftKey }: KeyboardEvent): (() => void) | undefined {
    const step = outwards * (shiftKey ? largeStep : STEP_PX);
    switch (key) {
      case "ArrowLeft":
        return () => report(width - step);
      case "ArrowRight":
        return () => report(width + step);
      case "Home":
        return () => report(minWidth);
      case "End":
        return () => report(maxWidth);
      case "Enter":
      case " ":
        return onHide;
      default:
        return undefined;
    }
  }

  return (
    <div
      role="separator"
      aria-label={label}
      aria-orientation="vertical"
      aria-valuemin={minWidth}
      aria-valuemax={maxWidth}
      aria-valuenow={width}
      tabIndex={0}
      {...attributes}
      className={joinClassNames(styles.handle, attributes.className)}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        endDrag.current?.();
        endDrag.current = startHandleDrag(event, {
          onMove: (offset) => report(width + outwards * offset),
          onEnd(offset) {
            const released = width + outwards * offset;
            if (onHide && released < minWidth - HIDE_BELOW_MIN_PX) onHide();
            else report(released);
          },
        });
      }}
      onKeyDown={(event) => {
        const action = resolveKey(event);
        if (!action) return;
        event.preventDefault();
        action();
      }}
      onDoubleClick={onHide}
    />
  );
}
