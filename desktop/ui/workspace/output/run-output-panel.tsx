import { Square } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import { Button, useAutoFollowScroll } from "../../kit/widgets/index.ts";
import { StatusBadge } from "../../projects/run-status/index.ts";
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
  onCancelRun(): void;
}

/** Everything that a run has shown and asked so far. */
export function RunOutputPanel({ run, onCancelRun, ...userInput }: RunOutputPanelProps) {
  const { t } = useTranslation("common");
  const scroll = useAutoFollowScroll();
  const { status, pendingUserInput } = run;
  const blocks = createRunOutputBlocks(run);
  const isWaiting = status === "waiting_for_input" && pendingUserInput !== undefined;
  const hasFailed = ["failed", "aborted", "timed_out"].includes(status);
  const printed = readPrintedText(run);
  return (
    <section className={styles.panel} aria-label={t("outputTitle")}>
      <header className={styles.header}>
        <h2 className={styles.title}>{t("outputTitle")}</h2>
        <StatusBadge status={status} />
        <RunDuration run={run} />
        {status === "running" && (
          <Button className={styles.cancel} title={t("cancelActiveRun")} onClick={onCancelRun}>
            <Square aria-hidden />
            {t("cancel")}
          </Button>
        )}
      </header>
      <div className={styles.scroll} ref={scroll}>
        <div className={styles.column}>
          <div className={styles.column} role="log" aria-live="polite">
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
            <details open={status === "failed"}>
              <summary className={styles.summary}>{t("diagnosticView.logs")}</summary>
              <pre className={styles.printed}>{printed}</pre>
            </details>
          )}
        </div>
      </div>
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
