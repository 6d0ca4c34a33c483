/*
 * Lays out the main figures of one run: its entry point, status, duration and exit code, and a
 * thread id if its output holds one. Without a run, a short note takes their place.
 */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import { useTranslation } from "react-i18next";
import { Metric, Metrics } from "../../../kit/lists/index.ts";
import { formatRunTime } from "../../../model/diagnostics/index.ts";
import { formatRunStatusLabel, isRunOpen, type LocalRunRecord } from "../../../model/runs/index.ts";
import { getStatusBadgeTone } from "../../../projects/run-status/index.ts";
import styles from "./summary.module.css";

interface RunSummaryStripProps {
  run?: LocalRunRecord | null;
}

/** The figures of a run. */
export function RunSummaryStrip({ run }: RunSummaryStripProps) {
  const { t } = useTranslation();
  if (!run) return <p className={styles.note}>{t("noRunSelected")}</p>;
  const { entrypointId, entrypointTitle, status, exitCode, report } = run;
  const threadId = readRunThreadId(report);
  // While the run is open, its exit code means nothing yet: a dash without a tone is shown. After
  // that 0 is a success, and another code is marked as a danger.
  const hasEnded = !isRunOpen(run);
  return (
    <Metrics>
      <Metric
        label={t("entrypointLabel")}
        value={
          entrypointId
            ? `${entrypointTitle ?? entrypointId} [${entrypointId}]`
            : t("defaultLegacyEntrypoint")
        }
      />
      <Metric
        label={t("statusLabel")}
        value={formatRunStatusLabel(status)}
        tone={getStatusBadgeTone(status)}
      />
      <Metric label={t("durationLabel")} value={formatRunTime(run)} />
      <Metric
        label={t("exitLabel")}
        value={hasEnded ? String(exitCode) : "-"}
        tone={hasEnded ? (exitCode === 0 ? "success" : "danger") : undefined}
      />
      {threadId && <Metric label={t("threadIdLabel")} value={threadId} />}
    </Metrics>
  );
}

/** The conversation with a coding agent that the run has returned. */
function readRunThreadId({ result }: LocalRunRecord["report"]): string | undefined {
  // The output of a workflow can have any shape, so each level is checked before it is read. `{
  // data: { output: { threadId: "a1" } } }` gives "a1", while a result without `data`, or with a
  // plain string as its output, gives undefined and no figure.
  const data: unknown = "data" in result ? result.data : undefined;
  return isRecord(data) && isRecord(data.output)
    ? readTrimmedString(data.output.threadId)
    : undefined;
}
