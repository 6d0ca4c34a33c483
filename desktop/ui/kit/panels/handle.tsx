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
  /** How wide the panel is, or how high. */
  size: number;
  minSize: number;
  maxSize: number;
  /** The edge of the panel at which it stands: "right" for a panel on the left. */
  resizeEdge: "left" | "right" | "top";
  onSizeChange(size: number): void;
  /** Absent for a panel that always shows. */
  onHide?(): void;
  /** With Shift. */
  largeStep?: number;
}

/** What the user drags, or moves with keys, to resize the panel beside it. */
export function PanelHandle(props: PanelHandleProps) {
  const { label, size, minSize, maxSize, resizeEdge, onSizeChange, onHide, ...rest } = props;
  const { largeStep = LARGE_STEP_PX, ...attributes } = rest;
  const endDrag = useRef<() => void>(undefined);
  useEffect(() => () => endDrag.current?.(), []);

  const outwards = resizeEdge === "right" ? 1 : -1;
  const isAbove = resizeEdge === "top";
  const report = (next: number) => onSizeChange(clampWidth(next, minSize, maxSize));

  function resolveKey({ key, shiftKey }: KeyboardEvent): (() => void) | undefined {
    const step = outwards * (shiftKey ? largeStep : STEP_PX);
    switch (key) {
      case isAbove ? "ArrowUp" : "ArrowLeft":
        return () => report(size - step);
      case isAbove ? "ArrowDown" : "ArrowRight":
        return () => report(size + step);
      case "Home":
        return () => report(minSize);
      case "End":
        return () => report(maxSize);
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
      aria-orientation={isAbove ? "horizontal" : "vertical"}
      aria-valuemin={minSize}
      aria-valuemax={maxSize}
      aria-valuenow={size}
      tabIndex={0}
      {...attributes}
      className={joinClassNames(styles.handle, attributes.className)}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        endDrag.current?.();
        endDrag.current = startHandleDrag(event, {
          axis: isAbove ? "y" : "x",
          onMove: (offset) => report(size + outwards * offset),
          onEnd(offset) {
            const released = size + outwards * offset;
            if (onHide && released < minSize - HIDE_BELOW_MIN_PX) onHide();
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
