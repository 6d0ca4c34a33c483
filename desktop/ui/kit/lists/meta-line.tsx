import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./meta-line.module.css";

/** Facts about a thing in one line, each an element of its own. */
export function MetaLine(props: ComponentProps<"span">) {
  return <span {...props} className={joinClassNames(styles.meta, props.className)} />;
}
