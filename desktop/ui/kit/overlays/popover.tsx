import { useRef, type ComponentProps } from "react";
import { useModalFocus, type ElementRef } from "../focus/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { useTopLayer, type FloatingPlacement } from "./floating.ts";
import styles from "./floating.module.css";

interface PopoverProps extends Omit<ComponentProps<"div">, "ref"> {
  /** What opened it. */
  anchorRef: ElementRef;
  onClose(): void;
  ariaLabel: string;
  placement?: FloatingPlacement;
  initialFocusRef?: ElementRef;
}

/**
 * A small panel of controls beside what opened it, and drawn within the same parent: outside an open dialog
 * nothing can be used. It closes at Escape, at a press beside it, and when Tab leads out of it.
 */
export function Popover(props: PopoverProps) {
  const { anchorRef, onClose, ariaLabel, placement = "bottom-start", ...rest } = props;
  const { initialFocusRef, className, ...attributes } = rest;
  const popover = useRef<HTMLDivElement>(null);
  useTopLayer(popover, anchorRef);
  useModalFocus({
    containerRef: popover,
    initialFocusRef,
    returnFocusRef: anchorRef,
    onClose,
    onPressOutside: onClose,
    trapFocus: false,
  });
  return (
    <div
      role="dialog"
      aria-label={ariaLabel}
      tabIndex={-1}
      popover="manual"
      data-placement={placement}
      {...attributes}
      ref={popover}
      className={joinClassNames(styles.floating, styles.popover, className)}
      // The row that holds it must not take its presses for its own.
      onClick={(event) => event.stopPropagation()}
    />
  );
}
