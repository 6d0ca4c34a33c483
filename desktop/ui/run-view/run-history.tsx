import { formatDateTime } from "@orvanta/shared/i18n/page";
import { useTranslation } from "react-i18next";
import { selectRun, useDesktopStore } from "../store/index.ts";
import { StatusBadge } from "../widgets/index.ts";
import styles from "./run-view.module.css";

/** The newest runs of the project. */
export function RunHistory() {
  const { t } = useTranslation("desktop");
  const runs = useDesktopStore((state) => state.runHistory);
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const selectedId = useDesktopStore((state) => state.selectedRun?.runId);
  return (
    <aside className={styles.history} aria-label={t("runHistory")}>
      <h2 className={styles.title}>{t("runHistory")}</h2>
      {runs.length === 0 && !isLoading && (
        <p className={styles.note}>{t("runHistoryEmptyDescription")}</p>
      )}
      <ul className={styles.runs}>
        {runs.map(({ runId, status, createdAt, entrypointTitle, workflowName }) => (
          <li key={runId}>
            <button
              type="button"
              className={styles.entry}
              aria-current={runId === selectedId || undefined}
              onClick={() => void selectRun(runId)}
            >
              <span className={styles.entryTitle}>{entrypointTitle ?? workflowName}</span>
              <time dateTime={createdAt}>{formatDateTime(createdAt)}</time>
              <StatusBadge status={status} />
            </button>
          </li>
        ))}
      </ul>
    </aside>
  );
}
