import type { ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./table.module.css";

interface TableProps {
  /** Fills a sheet. */
  isFlat?: boolean;
  className?: string;
  /** A `table`; cells with `data-number` stand at the right. */
  children: ReactNode;
}

export function Table({ isFlat, className, children }: TableProps) {
  return (
    <div className={joinClassNames(styles.table, isFlat && styles.flat, className)}>{children}</div>
  );
}
