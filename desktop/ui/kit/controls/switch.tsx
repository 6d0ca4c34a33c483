/*
 * Draws a switch that keeps no state: a click reports the opposite of `checked`, and the switch
 * turns once the caller passes that back. In a field it takes the field's attributes, which props
 * may replace.
 */
import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import styles from "./switch.module.css";

interface DesktopSwitchProps extends ComponentProps<"button"> {
  checked: boolean;
  onCheckedChange?(isChecked: boolean): void;
}

/** Something that is on or off, and changes at once. */
export function DesktopSwitch({ checked, onCheckedChange, ...props }: DesktopSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      data-slot="desktop-switch"
      {...useFieldAttributes()}
      {...props}
      aria-checked={checked}
      className={joinClassNames(styles.switch, props.className)}
      onClick={(event) => {
        props.onClick?.(event);
        // The caller's `onClick` runs first and can stop the change with `preventDefault`.
        if (!event.defaultPrevented) onCheckedChange?.(!checked);
      }}
    >
      <span data-slot="desktop-switch-thumb" className={styles.thumb} />
    </button>
  );
}
