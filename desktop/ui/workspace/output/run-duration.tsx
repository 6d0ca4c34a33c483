/*
 * Turns milliseconds into a translated duration and shows it for a run, ticking each second while
 * the run goes on and fixed afterwards.
 */
import { i18n } from "@orvanta/shared/i18n";
import { useEffect, useState } from "react";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import styles from "./run-output.module.css";

export function formatRunDuration(milliseconds: number): string {
  // A start that lies ahead of this clock counts as 0.
  const total = Math.floor(Math.max(0, milliseconds) / 1000);
  // 3,725,000 ms are 3,725 s, which gives 1, 2 and 5.
  const [hours, minutes, seconds] = [
    Math.floor(total / 3600),
    Math.floor(total / 60) % 60,
    total % 60,
  ];
  if (hours > 0) return i18n.t("runDurationHours", { hours, minutes, seconds });
  if (minutes > 0) return i18n.t("runDurationMinutes", { minutes, seconds });
  return i18n.t("runDurationSeconds", { seconds });
}

/** Counts up while the run goes on. */
export function RunDuration({ run }: { run: LocalRunRecord }) {
  const isRunning = run.status === "running";
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // An ended run needs no timer; the cleanup below stops the old one when the status changes.
    if (!isRunning) return undefined;
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [isRunning]);
  const duration = isRunning ? now - Date.parse(run.createdAt) : run.durationMs;
  return <span className={styles.duration}>{formatRunDuration(duration)}</span>;
}
