import { useRef, type ComponentProps } from "react";
import { useModalFocus, type ElementRef } from "../focus/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { usePlace, useTopLayer, type FloatingPlacement, type FloatingPlace } from "./floating.ts";
import styles from "./floating.module.css";

interface PopoverProps extends Omit<ComponentProps<"div">, "ref"> {
  /** What opened it. */
  anchorRef: ElementRef;
  onClose(): void;
  /** Called in its place at Escape, where that takes something back. */
  onEscape?(): void;
  ariaLabel: string;
  placement?: FloatingPlacement;
  /** Computes where it stands, in place of `placement`. */
  place?: FloatingPlace;
  initialFocusRef?: ElementRef;
  /** Keeps the focus within it until it is answered. */
  trapFocus?: boolean;
}

/**
 * A small panel of controls beside what opened it, and drawn within the same parent: outside an open dialog
 * nothing can be used. It closes at Escape, at a press beside it, and when Tab leads out of it.
 */
export function Popover(props: PopoverProps) {
  const { anchorRef, onClose, ariaLabel, placement = "bottom-start", place, ...rest } = props;
  const { initialFocusRef, trapFocus = false, onEscape, className, ...attributes } = rest;
  const popover = useRef<HTMLDivElement>(null);
  useTopLayer(popover, anchorRef);
  usePlace(popover, anchorRef, place);
  useModalFocus({
    containerRef: popover,
    initialFocusRef,
    returnFocusRef: anchorRef,
    onClose,
    onEscape,
    onPressOutside: onClose,
    trapFocus,
  });
  return (
    <div
      role="dialog"
      aria-label={ariaLabel}
      tabIndex={-1}
      popover="manual"
      data-placement={place ? undefined : placement}
      {...attributes}
      ref={popover}
      className={joinClassNames(styles.floating, styles.popover, className)}
      // The row that holds it must not take its presses for its own.
      onClick={(event) => event.stopPropagation()}
    />
  );
}
