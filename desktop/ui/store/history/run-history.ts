import { projectUsesExecutor } from "../../model/projects/index.ts";
import {
  cutRunList,
  isRunOpen,
  mergeRunRecordsById,
  mergeRunSummaries,
  normalizeStoredRuns,
  readOpenRuns,
  RUN_LIST_LENGTH,
  summarizeLocalRunRecords,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

export async function loadRunHistory(
  projectId = useDesktopStore.getState().selectedWorkflow,
): Promise<void> {
  const { workflows, selectedProjectSource } = useDesktopStore.getState();
  if (!projectId || !projectUsesExecutor(workflows, projectId, selectedProjectSource)) {
    useDesktopStore.setState({
      historyLoading: false,
      runHistory: [],
      selectedRun: null,
      runOutputMarkdown: "",
      runOutputStatus: "idle",
    });
    return;
  }
  const isOpen = noteOpenProject(projectId);
  useDesktopStore.setState({ historyLoading: true });
  if (selectedProjectSource === "server") {
    const answer = await apiClient.listRuns(projectId, RUN_LIST_LENGTH);
    if (!isOpen()) return;
    const { data } = answer;
    if (!isApiSuccess(answer) || !Array.isArray(data)) {
      // It is read again when the server is back, or its user.
      useDesktopStore.setState({ historyLoading: false, isHistoryLost: true });
      return;
    }
    const kept = summarizeLocalRunRecords(normalizeStoredRuns(data, projectId));
    useDesktopStore.setState((state) => {
      // What goes on is known better here, but a question may have been answered elsewhere. Without any, the list
      // is as the server gives it.
      const isKept = ({ runId }: LocalRunRecord) => kept.some((run) => run.runId === runId);
      const live = summarizeLocalRunRecords(
        readOpenRuns(state).filter((run) => run.status === "running" || !isKept(run)),
      );
      const runHistory = live.length > 0 ? mergeRunSummaries(live, kept) : kept;
      return { historyLoading: false, isHistoryLost: false, runHistory };
    });
    return;
  }
  // Without an answer, what the page knows of the runs is still a list.
  const stored = await window.orvantaDesktop
    .listLocalRunRecords(projectId, RUN_LIST_LENGTH)
    .catch(() => undefined);
  if (!isOpen()) return;
  useDesktopStore.setState(({ localRunRecords }) => {
    const known = localRunRecords[projectId] ?? [];
    const records = stored ? mergeStoredRuns(normalizeStoredRuns(stored, projectId), known) : known;
    return {
      historyLoading: false,
      localRunRecords: { ...localRunRecords, [projectId]: records },
      runHistory: summarizeLocalRunRecords(records),
    };
  });
}

/**
 * The store has summaries. What goes on is known better here, until the store says that it has ended; so is
 * an end that could not be stored yet.
 */
function mergeStoredRuns(stored: LocalRunRecord[], known: LocalRunRecord[]): LocalRunRecord[] {
  const live = known.filter((run) => {
    const { status } = stored.find(({ runId }) => runId === run.runId) ?? run;
    return status === "running" && (run.reportHydrated !== false || !isRunOpen(run));
  });
  return cutRunList(mergeRunRecordsById([...stored, ...live]));
}
