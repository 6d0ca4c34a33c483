/*
 * Shows a step's status as a toned badge with a mark, a label and, if known, the time it took.
 */
import { CircleCheck, CircleX } from "lucide-react";
import { Badge, Ring, StatusDot } from "../../../kit/states/index.ts";
import { formatDuration, type DiagramStatus } from "../../../model/diagnostics/index.ts";
import { formatRunStatusLabel } from "../../../model/runs/index.ts";
import { getStatusTone } from "../../../projects/run-status/index.ts";
import styles from "./node-view.module.css";

/**
 * The keys must cover the statuses, as the badge looks its mark up without a fallback.
 */
const MARKS = {
  success: <CircleCheck />,
  failed: <CircleX />,
  running: <Ring />,
  waiting: <StatusDot tone="waiting" />,
};

interface DiagramStatusBadgeProps {
  status: DiagramStatus;
  /**
   * Zero is still shown; only an undefined duration leaves the time out.
   */
  durationMs?: number;
  className?: string;
}

export function DiagramStatusBadge({ status, durationMs, className }: DiagramStatusBadgeProps) {
  return (
    <Badge variant={getStatusTone(status)} className={className}>
      {MARKS[status]}
      {formatRunStatusLabel(status)}
      {durationMs !== undefined && (
        <span className={styles.duration}>{formatDuration(durationMs)}</span>
      )}
    </Badge>
  );
}
