import { ChevronDown, ChevronRight, FileText } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import { SectionTitle } from "../../../kit/sheets/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import { RunDiagnosticTextViewer } from "../../../kit/text-viewer/index.ts";
import { formatJson } from "../../../model/diagnostics/index.ts";
import { isStoredLocalRun, type LocalRunRecord } from "../../../model/runs/index.ts";
import { ensureLocalRunStorageReport, useDesktopStore } from "../../../store/index.ts";
import { useSteadyValue } from "../use-steady-value.ts";
import styles from "./logs.module.css";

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
      {isOpen && <Report run={run} />}
    </section>
  );
}

/**
 * The report as this machine has stored it, else the run's own. When one takes the place of the other, as at the
 * end of a run, what somebody searches in it stays.
 */
function Report({ run }: { run: LocalRunRecord }) {
  const { t } = useTranslation("common");
  const { runId } = run;
  const projectId = useDesktopStore((state) => state.selectedWorkflow);
  const isStored = useDesktopStore((state) => isStoredLocalRun(state, projectId, runId));
  const stored = useDesktopStore((state) => state.localRunStorageReports[projectId]?.[runId]);
  // As long as the run goes on, it changes in every frame.
  const ownReport = useSteadyValue(run.report, LIVE_REPORT_MS);
  const isUnread = isStored && stored === undefined;
  useEffect(() => {
    // What could not be read is not asked for again unless the user wants it.
    if (isUnread) void ensureLocalRunStorageReport(projectId, runId);
  }, [isUnread, projectId, runId]);

  const report = isStored ? stored?.status === "ready" && stored.report : ownReport;
  const [shown, setShown] = useState(report);
  if (report && report !== shown) setShown(report);
  const text = useMemo(() => shown && formatJson(shown), [shown]);

  if (isStored && stored?.status === "missing") {
    return (
      <p role="status" className={styles.note}>
        {t("localReportUnavailable")}
      </p>
    );
  }
  if (isStored && stored?.status === "error") {
    return (
      <Alert message={t("readLocalReportFailed")}>
        <Button size="sm" onClick={() => void ensureLocalRunStorageReport(projectId, runId)}>
          {t("retry")}
        </Button>
      </Alert>
    );
  }
  if (!text) {
    return (
      <p role="status" className={styles.note}>
        {t("readingLocalReport")}
      </p>
    );
  }
  return (
    <RunDiagnosticTextViewer value={text} maxHeight="24rem" ariaLabel={`report.json ${runId}`} />
  );
}
