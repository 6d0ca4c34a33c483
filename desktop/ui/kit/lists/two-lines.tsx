import type { ReactNode } from "react";
import styles from "./two-lines.module.css";

interface TwoLinesProps {
  title: string;
  /** Tells more than the title, where there is more to tell. */
  tooltip?: string;
  /** A title that is too long goes on in a second line. */
  isTitleWrapped?: boolean;
  /** Below it; without it there is one line. */
  children?: ReactNode;
  /** Of that line: what has a name of its own is described by it. */
  detailId?: string;
}

/** What a thing is, and what else there is to know. What is too long ends in an ellipsis. */
export function TwoLines(props: TwoLinesProps) {
  const { title, tooltip = title, isTitleWrapped, children, detailId } = props;
  return (
    <span className={styles.text}>
      <strong title={tooltip} className={isTitleWrapped ? styles.wrapped : undefined}>
        {title}
      </strong>
      {children !== undefined && <small id={detailId}>{children}</small>}
    </span>
  );
}
