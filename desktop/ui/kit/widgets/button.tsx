import type { ComponentProps } from "react";
import styles from "./button.module.css";

export interface ButtonProps extends ComponentProps<"button"> {
  /**
   * "primary" for the one action that a view is there for; "quiet" for those beside its content;
   * "danger" for one that destroys something.
   */
  variant?: "primary" | "secondary" | "quiet" | "danger";
}

/** Submits a form only where `type` says so. */
export function Button({ variant = "secondary", className, ...props }: ButtonProps) {
  const classes = [styles.button, styles[variant], className].filter(Boolean).join(" ");
  return <button type="button" className={classes} {...props} />;
}
