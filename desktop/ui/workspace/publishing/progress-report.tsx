/*
 * Shows a publishing as a message, a bar with its percentage, a row of steps and, if it failed,
 * the reason. It keeps no state: all of it is derived from `progress` on each render, and
 * `resolveStepState` decides how each step stands. The message is announced politely, while a
 * failure is an alert of its own.
 */
import { Ban, Check, CircleX } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DialogBody } from "../../kit/overlays/index.ts";
import { Well } from "../../kit/sheets/index.ts";
import { ProgressBar, Ring } from "../../kit/states/index.ts";
import type { Tone } from "../../kit/theme/index.ts";
import {
  formatPublishProgressText,
  PUBLISH_STEPS,
  resolveStepState,
  type PublishProgress,
  type PublishStepState,
} from "../../model/publishing/index.ts";
import styles from "./publishing.module.css";

/**
 * `as const` keeps the keys as literal types, so that `t` can check them.
 */
const STEP_LABELS = {
  saving: "publishStepSaving",
  uploading: "publishStepUploading",
  preparing: "publishStepPreparing",
  publishing: "publishStepPublishing",
} as const;

/**
 * `satisfies` demands an entry for each step state, so a new state without one does not compile.
 * The colour is never the only sign: each state has an icon and a label too.
 */
const STEP_STATES = {
  done: { label: "publishStepStateDone", icon: <Check />, tone: "success" },
  active: { label: "publishStepStateActive", icon: <Ring />, tone: "running" },
  failed: { label: "publishStepStateFailed", icon: <CircleX />, tone: "danger" },
  cancelled: { label: "publishStepStateCancelled", icon: <Ban />, tone: "warning" },
  idle: { label: "publishStepStateIdle", icon: <span className={styles.idle} />, tone: undefined },
} as const satisfies Record<PublishStepState, { label: string; icon: ReactNode; tone?: Tone }>;

interface ProgressReportProps {
  progress: PublishProgress;
  /** Of how it has ended. */
  tone?: Tone;
}

/** How far a publishing is, or how it has ended. */
export function ProgressReport({ progress, tone }: ProgressReportProps) {
  const { t } = useTranslation("desktop");
  // Rounded and held between 0 and 100, as the bar, its spoken text and the number beside it share
  // this value: 33.4 gives 33, 104.6 gives 100 and -3 gives 0.
  const percent = Math.min(100, Math.max(0, Math.round(progress.progress)));
  const message = formatPublishProgressText(progress.message);
  // Without an error message this stays falsy and no alert is rendered. Both texts are formatted
  // before they are compared, so a message that equals the failure is shown once, in the alert.
  const failure = progress.errMessage && formatPublishProgressText(progress.errMessage);
  return (
    <DialogBody>
      <div aria-live="polite" className={styles.report}>
        <p className={styles.message}>
          {progress.canCancel && <Ring data-tone="running" />}
          <span data-unseen>{formatPublishProgressText(progress.title)}</span>
          {/* A failure that says the same is read below. */}
          {message !== failure && <span>{message}</span>}
        </p>
        <div data-tone={tone} className={styles.progress}>
          <ProgressBar
            aria-label={t("publishProgress")}
            aria-valuetext={t("publishProgressValue", { percent, message })}
            value={percent}
          />
          <span>{percent}%</span>
        </div>
      </div>
      <div role="group" aria-label={t("publishSteps")} className={styles.steps}>
        {PUBLISH_STEPS.map((step) => (
          <StepPill
            key={step}
            label={t(STEP_LABELS[step])}
            state={resolveStepState(progress, step)}
          />
        ))}
      </div>
      {failure && (
        <Well role="alert" tabIndex={0} className={styles.failure}>
          {failure}
        </Well>
      )}
    </DialogBody>
  );
}

/**
 * One step with its state in words below it. Only the active one is marked as the current step for
 * screen readers.
 */
function StepPill({ label, state }: { label: string; state: PublishStepState }) {
  const { t } = useTranslation("desktop");
  const { label: stateLabel, icon, tone } = STEP_STATES[state];
  return (
    <div data-tone={tone} aria-current={state === "active" ? "step" : undefined}>
      {icon}
      <span>
        {label}
        <small>{t(stateLabel)}</small>
      </span>
    </div>
  );
}
