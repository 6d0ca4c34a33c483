import { useFieldAttributes } from "../../kit/controls/index.ts";
import { joinClassNames } from "../../kit/theme/index.ts";
import styles from "./static-info-text.module.css";

interface StaticInfoTextProps {
  value: string;
  /** For ids and paths. */
  mono?: boolean;
  /** Shows all of it. */
  multiline?: boolean;
}

/** A value that can be read and copied, not changed. */
export function StaticInfoText({ value, mono, multiline }: StaticInfoTextProps) {
  return (
    <span
      {...useFieldAttributes()}
      role="group"
      title={value}
      className={joinClassNames(
        styles.text,
        mono && styles.mono,
        multiline ? styles.multiline : styles.line,
      )}
    >
      {value}
    </span>
  );
}
