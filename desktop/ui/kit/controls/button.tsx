import { useId, useImperativeHandle, useRef, type ComponentProps } from "react";
import { useOwnFocusAfterWork } from "../focus/index.ts";
import { Ring } from "../ring/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./button.module.css";

type ButtonVariant = "default" | "primary" | "soft" | "ghost" | "danger";
type ButtonSize = "sm" | "md" | "lg";

export interface ButtonProps extends ComponentProps<"button"> {
  /**
   * "primary" is what most people do next, once on a sheet; "soft" the main action of the top bar; "ghost"
   * stands in bars and rows; "danger" confirms a loss.
   */
  variant?: ButtonVariant;
  size?: ButtonSize;
  /** Holds an icon alone. */
  isSquare?: boolean;
  /** Does what it says already. */
  isBusy?: boolean;
  /** The id of what it is done to, which ends its name: for buttons that stand at each entry of a list. */
  objectId?: string;
}

/** Submits a form only where `type` says so. */
export function Button(props: ButtonProps) {
  const {
    variant = "default",
    size = "md",
    isSquare,
    isBusy,
    objectId,
    ref,
    ...attributes
  } = props;
  const ownId = useId();
  const id = attributes.id ?? ownId;
  const isDisabled = attributes.disabled || isBusy;
  const button = useRef<HTMLButtonElement>(null);
  useImperativeHandle(ref, () => button.current!, []);
  useOwnFocusAfterWork(button, isDisabled);
  return (
    <button
      type="button"
      {...(objectId && { id, "aria-labelledby": `${id} ${objectId}` })}
      {...attributes}
      ref={button}
      disabled={isDisabled}
      aria-busy={isBusy || undefined}
      className={joinClassNames(
        styles.button,
        styles[size],
        styles[variant],
        isSquare && styles.square,
        attributes.className,
      )}
    >
      {isBusy && <Ring />}
      {attributes.children}
    </button>
  );
}
