import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./entry.module.css";

/** A row with an icon and a label, which leads somewhere. `aria-current` marks where the user is. */
export function DesktopMenuButton(props: ComponentProps<"button">) {
  return (
    <button type="button" {...props} className={joinClassNames(styles.entry, props.className)} />
  );
}
