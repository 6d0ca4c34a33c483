import { useMemo, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Alert, Ring } from "../../kit/states/index.ts";
import {
  hasTokenUsage,
  readRunDiagnosticMarkdown,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { StatusBadge } from "../../projects/run-status/index.ts";
import { addFallbackMarkdown, createRunOutputBlocks } from "./blocks/index.ts";
import { Failure, OutputColumn } from "./column/index.ts";
import type { UserInputActions } from "./questions/index.ts";
import { RunOutputEntries } from "./run-output-entries.tsx";
import styles from "./run-output-panel.module.css";
import {
  readRunErrorMessage,
  RunDurationBadge,
  TokenUsageBadge,
  WorkflowRunActiveCancelButton,
} from "./summary/index.ts";

const FAILED = ["failed", "aborted", "timed_out"];

interface RunOutputPanelProps extends UserInputActions {
  run?: LocalRunRecord | null;
  /** Text that streams before the run has any item to put it in. */
  outputMarkdown?: string;
  /** How the run is doing while its record is not there yet; "idle" leaves it to the record. */
  outputStatus?: string;
  showTokenUsage?: boolean;
  /** Absent when the run has ended, and where it can be cancelled beside what started it. */
  onCancelRun?: () => void;
  /** What else can be done with the result. */
  actions?: ReactNode;
}

/** Everything that a run has shown and asked so far. */
export function RunOutputPanel(props: RunOutputPanelProps) {
  const { run, outputStatus = "idle", showTokenUsage, onCancelRun, actions } = props;
  const { t } = useTranslation();
  const isIdle = outputStatus === "idle";
  const status = isIdle ? run?.status : outputStatus;
  const markdown = isIdle ? run && readRunDiagnosticMarkdown(run.report) : props.outputMarkdown;
  const blocks = useMemo(
    () => addFallbackMarkdown(run ? createRunOutputBlocks(run) : [], markdown ?? ""),
    [run, markdown],
  );
  if (!status) return undefined;

  const hasFailed = FAILED.includes(status);
  const error = hasFailed && readRunErrorMessage(run);
  const { startedAt, durationMs, tokenUsage, stepsLeftBehind } = run?.report ?? {};
  const duration = {
    startedAt: startedAt ?? run?.createdAt,
    durationMs: durationMs ?? run?.durationMs,
  };
  const usage = showTokenUsage && hasTokenUsage(tokenUsage?.run) ? tokenUsage.run : undefined;
  const isEmpty = blocks.length === 0 && !error && !stepsLeftBehind;
  const hasEnded = hasFailed || status === "success";
  return (
    <section className={styles.output} aria-label={t("outputTitle")}>
      <header className={styles.header}>
        <h3>{t("outputTitle")}</h3>
        <span role="status">
          <StatusBadge status={status} />
        </span>
        {status === "running" && <RunDurationBadge running {...duration} />}
        {onCancelRun && <WorkflowRunActiveCancelButton onClick={onCancelRun} />}
      </header>
      <OutputColumn role="log" aria-live="polite">
        <RunOutputEntries
          run={run}
          blocks={blocks}
          onSubmitUserInput={props.onSubmitUserInput}
          onCancelUserInput={props.onCancelUserInput}
        />
        {error && <Failure reason={error} />}
        {stepsLeftBehind && (
          <Alert tone="warning" message={t("stepsStillRunning", { count: stepsLeftBehind })} />
        )}
        {isEmpty && <NothingYet status={status} />}
      </OutputColumn>
      {(hasEnded || usage || actions) && (
        <footer className={styles.footer}>
          {actions}
          {hasEnded && <RunDurationBadge {...duration} />}
          {usage && <TokenUsageBadge usage={usage} />}
        </footer>
      )}
    </section>
  );
}

/** What the run is doing while it has nothing to show. */
const WAITING_TEXTS = {
  waiting_for_input: "outputWaitingForInput",
  waiting: "outputWaiting",
  running: "outputRunning",
} as const;

function NothingYet({ status }: { status: string }) {
  const { t } = useTranslation();
  if (!Object.hasOwn(WAITING_TEXTS, status)) {
    return <p className={styles.note}>{t("noOutputContent")}</p>;
  }
  return (
    <p className={styles.note}>
      <Ring />
      {t(WAITING_TEXTS[status as keyof typeof WAITING_TEXTS])}
    </p>
  );
}
