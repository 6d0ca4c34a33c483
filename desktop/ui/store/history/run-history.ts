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
  type RunHistoryEntry,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess, type ApiResponse } from "../../server/index.ts";
import { askForRunsAgain } from "../record/asking-again.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { createNewestCheck, useDesktopStore } from "../record/index.ts";

const startServerList = createNewestCheck();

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
  if (selectedProjectSource === "server") return loadServerRuns(projectId, isOpen);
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

/** Settles with the first answer. What goes on elsewhere is asked for again until it has ended. */
async function loadServerRuns(projectId: string, isOpen: () => boolean): Promise<void> {
  const isNewest = startServerList();
  const isWanted = () => isNewest() && isOpen();
  const show = (answer: ApiResponse) => showServerRuns(projectId, answer);
  const answer = await apiClient.listRuns(projectId, RUN_LIST_LENGTH);
  if (isWanted() && !show(answer)) void askForRunsAgain(projectId, show, isWanted);
}

/** False while there are runs of which nobody tells this page how they go on: others have started them. */
function showServerRuns(projectId: string, answer: ApiResponse): boolean {
  const { data } = answer;
  if (!isApiSuccess(answer) || !Array.isArray(data)) {
    // It is read again when the server is back, or its user.
    useDesktopStore.setState({ historyLoading: false, isHistoryLost: true });
    return true;
  }
  const kept = summarizeLocalRunRecords(normalizeStoredRuns(data, projectId));
  const isKept = ({ runId }: LocalRunRecord) => kept.some((run) => run.runId === runId);
  // What goes on is known better here, but a question may have been answered elsewhere. Without any, the list is
  // as the server gives it.
  const live = summarizeLocalRunRecords(
    readOpenRuns(useDesktopStore.getState()).filter(
      (run) => run.status === "running" || !isKept(run),
    ),
  );
  const runHistory = live.length > 0 ? mergeRunSummaries(live, kept) : kept;
  useDesktopStore.setState({ historyLoading: false, isHistoryLost: false, runHistory });
  const isTold = ({ runId }: RunHistoryEntry) => live.some((run) => run.runId === runId);
  return kept.every((run) => run.status !== "running" || isTold(run));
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
