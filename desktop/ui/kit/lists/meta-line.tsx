import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./meta-line.module.css";

interface MetaLineProps extends ComponentProps<"span"> {
  /** What one row has no room for may take a second one. */
  hasTwoRows?: boolean;
}

/** Facts about a thing in one line, each an element of its own. */
export function MetaLine({ hasTwoRows, ...props }: MetaLineProps) {
  const className = joinClassNames(styles.meta, hasTwoRows && styles.twoRows, props.className);
  return <span {...props} className={className} />;
}
