/*
 * Lists a run's timers as rows, with start, end and duration inside. While a timer runs, its row
 * counts by itself through useLiveDuration, so a tick draws that row again and not the list.
 */
import { Clock } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { formatDateTimeText } from "../../../kit/dates/index.ts";
import { Metric, Metrics } from "../../../kit/lists/index.ts";
import type { RunTimer } from "../../../model/runs/index.ts";
import { CollapsedRow, useLiveDuration } from "../column/index.ts";
import styles from "./items.module.css";
import { formatTimerDuration } from "./timer-duration.ts";

const TICK_MS = 200;

/**
 * The id as key keeps a row's count and its opened state with its timer when the list changes, so
 * ids must differ within a run.
 */
export function TimerRecordsContent({ timers }: { timers: RunTimer[] }) {
  return timers.map((timer) => <TimerRecordRow key={timer.timerId} timer={timer} />);
}

const TimerRecordRow = memo(function TimerRecordRow({ timer }: { timer: RunTimer }) {
  const { t } = useTranslation();
  const { title, status, startedAt, endedAt, message } = timer;
  // A timer that doesn't run shows its durationMs, and "--" without one. A running one that began
  // 61000 ms ago shows "1m 1s".
  const ms = useLiveDuration({ ...timer, isRunning: status === "running" }, TICK_MS);
  const duration = formatTimerDuration(ms);
  return (
    <CollapsedRow
      Icon={Clock}
      title={title}
      meta={duration}
      status={status}
      ariaLabel={t("timerRuntimeLabel", { title })}
      isQuiet={status === "running"}
    >
      <div className={styles.timer}>
        <Metrics>
          <Metric label={t("timerStartLabel")} value={formatDateTimeText(startedAt)} />
          <Metric
            label={t("timerEndLabel")}
            value={endedAt ? formatDateTimeText(endedAt) : t("timerRunning")}
          />
          <Metric label={t("timerDurationLabel")} value={duration} />
        </Metrics>
        {message && <p className={styles.note}>{message}</p>}
      </div>
    </CollapsedRow>
  );
});
