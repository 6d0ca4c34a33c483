import { Timer } from "lucide-react";
import type { RunTimer } from "../../model/runs/index.ts";
import { StatusBadge } from "../../projects/run-status/index.ts";
import { formatRunDuration } from "./run-duration.tsx";
import styles from "./run-output.module.css";

export function TimerRecord({ timer }: { timer: RunTimer }) {
  const { title, status, durationMs, message } = timer;
  return (
    <p className={styles.line}>
      <Timer aria-hidden />
      <span>{title}</span>
      {message && <span className={styles.note}>{message}</span>}
      <StatusBadge status={status} />
      {durationMs !== undefined && (
        <span className={styles.duration}>{formatRunDuration(durationMs)}</span>
      )}
    </p>
  );
}
