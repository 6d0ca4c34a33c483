import { Network } from "lucide-react";
import { memo, useEffect, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { formatDateTimeText } from "../../../kit/dates/index.ts";
import { MetaLine } from "../../../kit/lists/index.ts";
import { CollapsibleText } from "../../../kit/text-viewer/index.ts";
import {
  formatJson,
  formatRunTime,
  removeTerminalCodes,
} from "../../../model/diagnostics/index.ts";
import {
  formatDiagnosticViewLabel,
  isRunOpen,
  type LocalRunRecord,
} from "../../../model/runs/index.ts";
import { StatusBadge, StatusMark } from "../../../projects/run-status/index.ts";
import { loadRunLogs } from "../../../store/index.ts";
import { RunSummaryStrip } from "../../output/index.ts";
import styles from "./logs.module.css";
import { ReportSection } from "./report-section.tsx";

interface RunLogDetailsProps {
  run: LocalRunRecord;
  isReportOpen?: boolean;
  /** Absent where the diagram is no news. */
  onOpenDiagram?(runId: string): void;
}

/** Everything that a run has left behind. Bound to one run: its sections stay as the user leaves them. */
export const RunLogDetails = memo(function RunLogDetails(props: RunLogDetailsProps) {
  const { run, isReportOpen = false, onOpenDiagram } = props;
  const { t } = useTranslation("common");
  const { runId, status, createdAt, exitCode, hasLongLogs, report } = run;
  const stdout = useMemo(() => removeTerminalCodes(run.stdout), [run.stdout]);
  const stderr = useMemo(() => removeTerminalCodes(run.stderr), [run.stderr]);
  const hasEnded = !isRunOpen(run);
  const runner = hasEnded ? report.runner : undefined;
  // It may hold all that was printed, and another run of the conversation may stream.
  const runnerText = useMemo(
    () => (runner ? removeTerminalCodes(formatJson(runner)) : ""),
    [runner],
  );
  useEffect(() => {
    if (hasLongLogs) void loadRunLogs({ runId });
  }, [hasLongLogs, runId]);
  // Among the runs of a conversation, the one that was asked for may be far down.
  const details = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isReportOpen) details.current!.scrollIntoView({ block: "nearest" });
  }, [isReportOpen]);
  return (
    <article ref={details} className={styles.run} aria-label={runId}>
      <header className={styles.header}>
        <div>
          <StatusMark status={status} />
          <strong title={runId}>{runId}</strong>
          <StatusBadge status={status} />
        </div>
        <MetaLine>
          <span>{createdAt ? formatDateTimeText(createdAt) : "-"}</span>
          <span>{formatRunTime(run)}</span>
          {hasEnded && <span>{t("exitCode", { code: exitCode })}</span>}
        </MetaLine>
        {onOpenDiagram && (
          <Button size="sm" onClick={() => onOpenDiagram(runId)}>
            <Network />
            {formatDiagnosticViewLabel("diagram")}
          </Button>
        )}
      </header>
      <RunSummaryStrip run={run} />
      <CollapsibleText title="stdout" content={stdout} defaultOpen />
      <CollapsibleText
        title="stderr"
        content={stderr}
        tone="error"
        // The part that the page has may be empty.
        defaultOpen={stderr !== "" || hasLongLogs}
      />
      <CollapsibleText
        title={t("runnerDiagnostics")}
        content={runnerText}
        tone={status === "success" ? "default" : "error"}
        defaultOpen
      />
      <ReportSection run={run} defaultOpen={isReportOpen} />
    </article>
  );
});
