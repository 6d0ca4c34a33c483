import { formatDateTime } from "@orvanta/shared/i18n/page";
import { useTranslation } from "react-i18next";
import { deleteRunHistoryItem, selectRun, useDesktopStore } from "../../store/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { HistoryList } from "../../kit/widgets/index.ts";
import { StatusBadge } from "../../projects/run-status/index.ts";

/** The newest runs of the project. */
export function RunHistory() {
  const { t } = useTranslation("desktop");
  const { t: tc } = useTranslation("common");
  const runs = useDesktopStore((state) => state.runHistory);
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const selectedId = useDesktopStore((state) => state.selectedRun?.runId);

  async function remove({ id, title }: { id: string; title: string }): Promise<boolean> {
    const isConfirmed = await requestDesktopConfirm({
      title: tc("deleteRunHistoryTitle"),
      description: tc("deleteRunHistoryConfirm", { title }),
      confirmLabel: tc("delete"),
      tone: "danger",
    });
    return isConfirmed && deleteRunHistoryItem(id);
  }

  return (
    <HistoryList
      title={t("runHistory")}
      emptyText={isLoading ? undefined : t("runHistoryEmptyDescription")}
      selectedId={selectedId}
      onSelect={(runId) => void selectRun(runId)}
      removeLabel={tc("deleteHistory")}
      onRemove={remove}
      entries={runs.map(({ runId, status, createdAt, entrypointTitle, workflowName }) => ({
        id: runId,
        title: entrypointTitle ?? workflowName,
        isRunning: status === "running",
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
