import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { Step } from "../../../kit/lists/index.ts";
import { formatRunStatusLabel } from "../../../model/runs/index.ts";
import styles from "./column.module.css";

export type RowStatus = "running" | "success" | "failed" | "cleared";

interface CollapsedRowProps {
  Icon?: LucideIcon;
  title: string;
  /** Beside the title: an answer, a time. */
  meta?: string;
  status?: RowStatus;
  ariaLabel?: string;
  /** For what changes all the time: the log that it stands in would say each change. */
  isQuiet?: boolean;
  /** What the coding agent was doing. */
  activityKind?: string;
  defaultOpen?: boolean;
  /** Without it, there is nothing to open. */
  children?: ReactNode;
}

/** One thing that a run has done, asked or shown. */
export function CollapsedRow(props: CollapsedRowProps) {
  const { Icon, title, meta, status, ariaLabel, isQuiet, activityKind, defaultOpen, children } =
    props;
  return (
    <Step
      className={styles.row}
      data-status={status ?? "default"}
      data-activity-kind={activityKind}
      icon={Icon && <Icon />}
      title={title}
      detail={meta}
      state={status === "success" ? undefined : status}
      stateLabel={status && formatRunStatusLabel(status)}
      aria-label={ariaLabel}
      aria-live={isQuiet ? "off" : undefined}
      defaultOpen={defaultOpen}
    >
      {children}
    </Step>
  );
}
