/*
 * Shows one timer of a run as a step: its title, with the message behind it if there is one, and
 * its duration. Only an undefined duration is left out, so 0 is still shown. A status without an
 * entry in `STATES` gets no mark.
 */
import { Clock } from "lucide-react";
import { Step, type StepProps } from "../../kit/lists/index.ts";
import type { RunTimer } from "../../model/runs/index.ts";
import { formatRunDuration } from "./run-duration.tsx";
import styles from "./run-output.module.css";

/** One that was cleared has not run out. What is done needs no mark. */
const STATES: Record<string, StepProps["state"]> = {
  running: "running",
  failed: "failed",
  cleared: "failed",
};

export function TimerRecord({ timer }: { timer: RunTimer }) {
  const { title, status, durationMs, message } = timer;
  return (
    <Step
      className={styles.step}
      icon={<Clock />}
      title={message ? `${title} · ${message}` : title}
      detail={durationMs === undefined ? undefined : formatRunDuration(durationMs)}
      state={STATES[status]}
    />
  );
}
