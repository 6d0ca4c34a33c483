/*
 * Lists the runs that the store holds as the project's history, marks the selected one and selects
 * another on a click. It keeps no state of its own.
 */
import { formatDateTime } from "@orvanta/shared/i18n/page";
import { useTranslation } from "react-i18next";
import { selectRun, useDesktopStore } from "../store/index.ts";
import { HistoryList, StatusBadge } from "../widgets/index.ts";

/** The newest runs of the project. */
export function RunHistory() {
  const { t } = useTranslation("desktop");
  const runs = useDesktopStore((state) => state.runHistory);
  // While the history loads, the text for an empty list is held back, so that nobody reads that
  // there are no runs before this is known.
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const selectedId = useDesktopStore((state) => state.selectedRun?.runId);
  return (
    <HistoryList
      title={t("runHistory")}
      emptyText={isLoading ? undefined : t("runHistoryEmptyDescription")}
      selectedId={selectedId}
      onSelect={(runId) => void selectRun(runId)}
      entries={runs.map(({ runId, status, createdAt, entrypointTitle, workflowName }) => ({
        id: runId,
        title: entrypointTitle ?? workflowName,
        detail: (
          <>
            <time dateTime={createdAt}>{formatDateTime(createdAt)}</time>
            <StatusBadge status={status} />
          </>
        ),
      }))}
    />
  );
}
