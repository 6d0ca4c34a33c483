import type { ComponentProps } from "react";
import { joinClassNames } from "../../../kit/theme/index.ts";
import styles from "./column.module.css";

/** Around whatever a run says, one below another. */
export function OutputColumn(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.column, props.className)} />;
}
