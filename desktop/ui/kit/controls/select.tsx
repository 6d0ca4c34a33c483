import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import styles from "./select.module.css";

/** The browser's own select, whose list opens in the look of the page. */
export function Select(props: ComponentProps<"select">) {
  return (
    <select
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.select, props.className)}
    />
  );
}
