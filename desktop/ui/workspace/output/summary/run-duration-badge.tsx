/*
 * Shows the length of a run as a small badge with a clock. `useLiveDuration` turns either a fixed
 * duration or a start time into milliseconds, and the badge renders them as text, with the seconds
 * to two decimals in the tooltip.
 */
import { i18n } from "@orvanta/shared/i18n";
import { Clock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useLiveDuration } from "../column/index.ts";
import styles from "./summary.module.css";

const TICK_MS = 1000;

interface RunDurationBadgeProps {
  durationMs?: number;
  /** Counts from the start instead. */
  running?: boolean;
  startedAt?: string;
}

/** How long the whole run takes, or took. */
export function RunDurationBadge({ running = false, ...span }: RunDurationBadgeProps) {
  const { t } = useTranslation();
  const ms = useLiveDuration({ ...span, isRunning: running }, TICK_MS);
  // A span that is unknown, not finite or negative gives no badge at all. Zero passes and reads as
  // zero seconds.
  if (ms === undefined || !Number.isFinite(ms) || ms < 0) return undefined;
  const duration = formatRunDuration(ms);
  return (
    <span
      className={styles.badge}
      title={t("runDurationTooltip", { duration, seconds: (ms / 1000).toFixed(2) })}
      role="timer"
      aria-live="off"
      aria-label={t("runDurationElapsed", { duration })}
    >
      <Clock />
      {duration}
    </span>
  );
}

/** In whole seconds: `1h 2m 3s`. */
function formatRunDuration(ms: number): string {
  // Part seconds are cut, not rounded: 3723900 ms gives 3723, so 1 hour, 62 % 60 = 2 minutes and 3
  // seconds.
  const total = Math.floor(ms / 1000);
  const [hours, minutes, seconds] = [
    Math.floor(total / 3600),
    Math.floor(total / 60) % 60,
    total % 60,
  ];
  if (hours > 0) return i18n.t("runDurationHours", { hours, minutes, seconds });
  if (minutes > 0) return i18n.t("runDurationMinutes", { minutes, seconds });
  return i18n.t("runDurationSeconds", { seconds });
}
