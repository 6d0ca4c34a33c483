/*
 * Shows the runs that the store holds, opens the one that is chosen and removes one once the user
 * has agreed. The store supplies the runs, the loading state and the selection, and its actions do
 * the work, so this component keeps no state of its own. The runs are shown in the store's order.
 */
import { History } from "lucide-react";
import { useTranslation } from "react-i18next";
import { formatDesktopDateTime } from "../../kit/dates/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { EmptyState, LoadingState } from "../../kit/states/index.ts";
import { StatusMark } from "../../projects/run-status/index.ts";
import { deleteRunHistoryItem, selectRun, useDesktopStore } from "../../store/index.ts";
import { HistoryList, type HistoryEntry } from "../run-shell/index.ts";

/** The newest runs of the project. */
export function RunHistory() {
  const { t } = useTranslation("desktop");
  const { t: tc } = useTranslation("common");
  const runs = useDesktopStore((state) => state.runHistory);
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const selectedId = useDesktopStore((state) => state.selectedRun?.runId);

  // Resolves to false when the user declines, without calling the store. Otherwise the result is
  // that of the store's deletion.
  async function remove({ id, title }: HistoryEntry): Promise<boolean> {
    const isConfirmed = await requestDesktopConfirm({
      title: tc("deleteRunHistoryTitle"),
      description: tc("deleteRunHistoryConfirm", { title }),
      confirmLabel: tc("delete"),
      tone: "danger",
    });
    return isConfirmed && deleteRunHistoryItem(id);
  }

  // A run that is still running is marked busy and can't be removed; both follow from the same
  // test of its status. The title falls back to the workflow's name if the entrypoint has none,
  // and a time that can't be formatted is shown as it is stored. While the history loads, an empty
  // list says so instead of claiming that there are no runs.
  return (
    <HistoryList
      label={tc("historyListLabel")}
      whenEmpty={
        isLoading ? (
          <LoadingState
            title={t("loadingHistoryTitle")}
            description={t("loadingHistoryDescription")}
          />
        ) : (
          <EmptyState
            icon={<History />}
            title={t("noRunHistoryTitle")}
            description={t("runHistoryEmptyDescription")}
          />
        )
      }
      selectedId={selectedId}
      onSelect={(runId) => void selectRun(runId)}
      removeLabel={tc("deleteHistory")}
      onRemove={remove}
      entries={runs.map(({ runId, status, createdAt, entrypointTitle, workflowName }) => ({
        id: runId,
        title: entrypointTitle ?? workflowName,
        isBusy: status === "running",
        canRemove: status !== "running",
        mark: <StatusMark status={status} />,
        facts: [
          <time key="time" dateTime={createdAt}>
            {formatDesktopDateTime(createdAt) ?? createdAt}
          </time>,
        ],
      }))}
    />
  );
}
