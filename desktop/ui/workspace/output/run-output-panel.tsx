import { ScrollText, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { Step } from "../../kit/lists/index.ts";
import { Well } from "../../kit/sheets/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import { StatusBadge } from "../../projects/run-status/index.ts";
import { loadRunLogs } from "../../store/index.ts";
import { createRunOutputBlocks, type RunOutputBlock } from "./output-blocks.ts";
import { OutputItems } from "./output-items.tsx";
import { PendingUserInput, type UserInputActions } from "./pending-user-input.tsx";
import { RunDuration } from "./run-duration.tsx";
import styles from "./run-output.module.css";
import { readPrintedText, readRunErrorMessage } from "./run-texts.ts";
import { TimerRecord } from "./timer-record.tsx";
import { UserInputResolvedPanel } from "./user-input-resolved-panel.tsx";

interface RunOutputPanelProps extends UserInputActions {
  run: LocalRunRecord;
  /** Absent where the run can be cancelled beside what started it. */
  onCancelRun?: () => void;
}

/** Everything that a run has shown and asked so far. */
export function RunOutputPanel({ run, onCancelRun, ...userInput }: RunOutputPanelProps) {
  const { t } = useTranslation("common");
  const { status, pendingUserInput } = run;
  const blocks = createRunOutputBlocks(run);
  const isWaiting = status === "waiting_for_input" && pendingUserInput !== undefined;
  const hasFailed = ["failed", "aborted", "timed_out"].includes(status);
  const printed = readPrintedText(run);
  return (
    <section className={styles.output} aria-label={t("outputTitle")}>
      <header className={styles.header}>
        <h3>{t("outputTitle")}</h3>
        <StatusBadge status={status} />
        <RunDuration run={run} />
        {status === "running" && onCancelRun && (
          <Button size="sm" title={t("cancelActiveRun")} onClick={onCancelRun}>
            <X />
            {t("cancel")}
          </Button>
        )}
      </header>
      <div className={styles.log} role="log" aria-live="polite">
        {blocks.map(renderBlock)}
        {status === "running" && blocks.length === 0 && (
          <p className={styles.note}>{t("outputRunning")}</p>
        )}
        {status === "success" && blocks.length === 0 && (
          <p className={styles.note}>{t("noOutputContent")}</p>
        )}
        {hasFailed && <p className={styles.failure}>{readRunErrorMessage(run)}</p>}
      </div>
      {isWaiting && (
        <PendingUserInput
          key={pendingUserInput.requestId}
          run={run}
          request={pendingUserInput}
          {...userInput}
        />
      )}
      {printed && (
        <Step
          className={styles.step}
          icon={<ScrollText />}
          title={t("diagnosticView.logs")}
          open={status === "failed"}
          onToggle={() => run.hasLongLogs && void loadRunLogs(run)}
        >
          <Well>{printed}</Well>
        </Step>
      )}
    </section>
  );
}

function renderBlock(block: RunOutputBlock) {
  switch (block.type) {
    case "items":
      return <OutputItems key={block.key} items={block.items} />;
    case "timer":
      return <TimerRecord key={block.key} timer={block.timer} />;
    case "resolved-input":
      return <UserInputResolvedPanel key={block.key} resolved={block.resolved} />;
  }
}
