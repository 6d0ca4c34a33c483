import type { ComponentProps } from "react";
import { joinClassNames } from "../../../kit/theme/index.ts";
import styles from "./column.module.css";

/** Around whatever a run says, one below another. */
export function OutputColumn(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.column, props.className)} />;
}

/** A part of a column that may become long. It looks as if its entries stood in the column itself. */
export function OutputSection(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.section, props.className)} />;
}
