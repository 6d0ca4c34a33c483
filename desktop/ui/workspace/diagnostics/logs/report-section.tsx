import { ChevronDown, ChevronRight, FileText } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import { formatJson } from "../../../model/diagnostics/index.ts";
import { isStoredLocalRun, type LocalRunRecord } from "../../../model/runs/index.ts";
import { ensureLocalRunStorageReport, useDesktopStore } from "../../../store/index.ts";
import { RunDiagnosticTextViewer, SectionTitle } from "../text-viewer/index.ts";
import styles from "./logs.module.css";
import { useSteadyValue } from "./use-steady-value.ts";

const LIVE_REPORT_MS = 500;

interface ReportSectionProps {
  run: LocalRunRecord;
  /** Opens and closes the section whenever it changes; in between, the user does. */
  defaultOpen: boolean;
}

/** A run's report. What this machine has stored of a run is read only when somebody wants to see it. */
export function ReportSection({ run, defaultOpen }: ReportSectionProps) {
  const { t } = useTranslation("common");
  const [isOpen, setIsOpen] = useState(defaultOpen);
  const [lastDefault, setLastDefault] = useState(defaultOpen);
  if (defaultOpen !== lastDefault) {
    setLastDefault(defaultOpen);
    setIsOpen(defaultOpen);
  }
  const isStored = useDesktopStore((state) =>
    isStoredLocalRun(state, state.selectedWorkflow, run.runId),
  );
  const toggle = t(isOpen ? "collapseReportJson" : "expandReportJson");
  return (
    <section>
      <SectionTitle
        icon={<FileText />}
        title="report.json"
        action={
          <DesktopIconButton
            size="sm"
            title={toggle}
            aria-expanded={isOpen}
            onClick={() => setIsOpen(!isOpen)}
          >
            {isOpen ? <ChevronDown /> : <ChevronRight />}
          </DesktopIconButton>
        }
      />
      {isOpen && (isStored ? <StoredReport runId={run.runId} /> : <LiveReport run={run} />)}
    </section>
  );
}

function StoredReport({ runId }: { runId: string }) {
  const { t } = useTranslation("common");
  const projectId = useDesktopStore((state) => state.selectedWorkflow);
  const stored = useDesktopStore((state) => state.localRunStorageReports[projectId]?.[runId]);
  const isUnread = stored === undefined;
  useEffect(() => {
    // What could not be read is not asked for again unless the user wants it.
    if (isUnread) void ensureLocalRunStorageReport(projectId, runId);
  }, [isUnread, projectId, runId]);

  switch (stored?.status) {
    case "ready":
      return <ReportText runId={runId} report={stored.report} />;
    case "missing":
      return (
        <p role="status" className={styles.note}>
          {t("localReportUnavailable")}
        </p>
      );
    case "error":
      return (
        <Alert message={t("readLocalReportFailed")}>
          <Button size="sm" onClick={() => void ensureLocalRunStorageReport(projectId, runId)}>
            {t("retry")}
          </Button>
        </Alert>
      );
    default:
      return (
        <p role="status" className={styles.note}>
          {t("readingLocalReport")}
        </p>
      );
  }
}

/** As long as the run goes on, its report changes in every frame. */
function LiveReport({ run: { runId, report } }: { run: LocalRunRecord }) {
  return <ReportText runId={runId} report={useSteadyValue(report, LIVE_REPORT_MS)} />;
}

function ReportText({ runId, report }: { runId: string; report: unknown }) {
  const text = useMemo(() => formatJson(report), [report]);
  return (
    <RunDiagnosticTextViewer value={text} maxHeight="24rem" ariaLabel={`report.json ${runId}`} />
  );
}
