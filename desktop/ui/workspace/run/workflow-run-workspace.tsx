/*
 * Puts together the workspace in which runs are started and looked at. A summary of the store's
 * selected run decides everything: with one, the heading names it and the body shows its result;
 * without one, the body is a new run. The same summary goes to `useRunHistory`, which turns the
 * store's history into list entries, a notice for the empty list and a menu for each entry. What
 * the user does there calls store actions, and the view changes when the store does.
 */
import { FileText, History as HistoryIcon, Network } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/shallow";
import { MenuItem } from "../../kit/overlays/index.ts";
import { EmptyState, FailedState, LoadingState } from "../../kit/states/index.ts";
import { summarizeRunRecord } from "../../model/runs/index.ts";
import {
  deleteRunHistoryItem,
  loadRunHistory,
  openWorkspaceDiagnostic,
  selectRun,
  startNewWorkflowRun,
  useDesktopStore,
} from "../../store/index.ts";
import { DiagnosticToggle } from "../diagnostics/index.ts";
import { RunShell, type History, type HistorySidebar } from "../run-shell/index.ts";
import { createWorkflowHistoryItem } from "./history-items.tsx";
import { listRuns } from "./listed-runs.ts";
import { NewRun } from "./new-run.tsx";
import { formatWorkflowRunSummaryTitle } from "./run-texts.ts";
import { ShownRun } from "./shown-run.tsx";

/** Starts runs of a workflow, and shows those that there were. What a run was started with can't be changed. */
export function WorkflowRunWorkspace({ sidebar }: { sidebar: HistorySidebar }) {
  const { t } = useTranslation("common");
  // While a run streams, its record changes in every frame, and its summary hardly ever.
  const selectedRun = useDesktopStore(
    useShallow((state) => state.selectedRun && summarizeRunRecord(state.selectedRun)),
  );
  const headingId = useId();
  // `useRunHistory` is a hook although it is called among the props: it has to run in every
  // render, so it must not move into a condition such as the one that picks the body.
  return (
    <RunShell
      kind="runs"
      headingId={headingId}
      title={selectedRun ? formatWorkflowRunSummaryTitle(selectedRun) : t("newWorkflow")}
      actions={<DiagnosticToggle />}
      sidebar={sidebar}
      history={useRunHistory(selectedRun)}
    >
      {selectedRun ? <ShownRun runId={selectedRun.runId} /> : <NewRun headingId={headingId} />}
    </RunShell>
  );
}

function useRunHistory(selectedRun: ReturnType<typeof summarizeRunRecord> | null): History {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const runHistory = useDesktopStore((state) => state.runHistory);
  const isLoading = useDesktopStore((state) => state.historyLoading);
  const isLost = useDesktopStore((state) => state.isHistoryLost);
  const hasProject = useDesktopStore((state) => state.selectedWorkflow !== "");
  // For an empty list, loading goes before failure and failure before the plain notice. A retry
  // after a failed load therefore shows the loading notice as soon as `historyLoading` is set,
  // even if `isHistoryLost` still is.
  return {
    entries: listRuns(runHistory, selectedRun).map(createWorkflowHistoryItem),
    selectedId: selectedRun?.runId,
    onSelect: (runId) => void selectRun(runId),
    onNew: startNewWorkflowRun,
    isNew: !selectedRun,
    isNewDisabled: !hasProject,
    isLoading,
    whenEmpty: isLoading ? (
      <LoadingState
        isNote
        title={td("loadingHistoryTitle")}
        description={td("loadingHistoryDescription")}
      />
    ) : isLost ? (
      <FailedState isNote title={td("listLoadFailed")} onRetry={() => void loadRunHistory()} />
    ) : (
      <EmptyState
        isNote
        icon={<HistoryIcon />}
        title={td("noRunHistoryTitle")}
        description={td("runHistoryEmptyDescription")}
      />
    ),
    menu: {
      height: 188,
      renderItems: ({ id: runId }) => (
        <>
          <MenuItem icon={<HistoryIcon />} onSelect={() => void selectRun(runId)}>
            {t("viewResult")}
          </MenuItem>
          <MenuItem
            icon={<Network />}
            onSelect={() => void openWorkspaceDiagnostic("diagram", { runId })}
          >
            {t("diagnosticView.diagram")}
          </MenuItem>
          <MenuItem
            icon={<FileText />}
            onSelect={() => void openWorkspaceDiagnostic("logs", { runId })}
          >
            {t("diagnosticView.logs")}
          </MenuItem>
        </>
      ),
      removal: {
        label: t("deleteHistory"),
        title: t("deleteRunHistoryTitle"),
        describe: ({ title }) => t("deleteRunHistoryConfirm", { title }),
        closeLabel: t("closeDeleteConfirm"),
        // Entries come from the history and the selected run, but removal is decided by the local
        // records, so an entry can be listed and yet not be removable.
        canRemove: ({ id }) => canRemoveRun(id),
        onRemove: (runId) => void deleteRunHistoryItem(runId),
      },
    },
  };
}

/** Only this machine's own runs, and none that still goes on: it would come back. */
function canRemoveRun(runId: string): boolean {
  // Reads the store at the moment of the question and subscribes to nothing: a run that ends
  // afterwards counts as removable only once this is asked again.
  const { selectedProjectSource, selectedWorkflow, localRunRecords } = useDesktopStore.getState();
  // Records are kept by workflow; one without any gives undefined here, which the next line treats
  // as not removable.
  const run = localRunRecords[selectedWorkflow]?.find((record) => record.runId === runId);
  return selectedProjectSource === "local" && run !== undefined && run.status !== "running";
}
