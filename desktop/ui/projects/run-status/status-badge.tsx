import { formatRunStatusLabel, getRunStatusTone } from "../../model/runs/index.ts";
import styles from "./status-badge.module.css";

export function StatusBadge({ status }: { status: string }) {
  return (
    <span className={styles.badge} data-tone={getRunStatusTone(status)}>
      {formatRunStatusLabel(status)}
    </span>
  );
}
