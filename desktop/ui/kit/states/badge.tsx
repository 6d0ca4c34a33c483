import type { ComponentProps } from "react";
import { joinClassNames, type Tone } from "../theme/index.ts";
import styles from "./badge.module.css";

type BadgeVariant = "default" | "muted" | "error" | Tone;

interface BadgeProps extends ComponentProps<"span"> {
  variant?: BadgeVariant;
}

/** A state in words. */
export function Badge({ variant = "default", ...props }: BadgeProps) {
  return (
    <span
      data-slot="desktop-badge"
      data-variant={variant}
      data-tone={variant === "error" ? "danger" : variant}
      {...props}
      className={joinClassNames(styles.badge, props.className)}
    />
  );
}

/** A value that was given; one that can be changed here is a `ChipButton`. */
export function Chip(props: ComponentProps<"span">) {
  return <span {...props} className={joinClassNames(styles.chip, props.className)} />;
}

export function ChipButton(props: ComponentProps<"button">) {
  return (
    <button type="button" {...props} className={joinClassNames(styles.chip, props.className)} />
  );
}

/** A state in 6 pixels. The words stand beside it, or in its `title`. */
export function StatusDot({ tone, ...props }: ComponentProps<"span"> & { tone?: Tone }) {
  return (
    <span
      data-tone={tone ?? "default"}
      {...props}
      className={joinClassNames(styles.dot, props.className)}
    />
  );
}
