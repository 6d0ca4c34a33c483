/** What is open in the window: one project, one folder, or nothing. */
import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";
import {
  isAuthenticatedConnection,
  isWorkspaceConnectionActive,
} from "../../model/connection/index.ts";
import {
  projectUsesExecutor,
  selectProjectSummarySource,
  type ProjectSource,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { readOpenRuns, summarizeLocalRunRecords } from "../../model/runs/index.ts";
import { ANSWER_MS } from "../../server/index.ts";
import { askToSignIn, showServerLost } from "../connection/index.ts";
import { ensureSavedBeforeAction, loadFolderFiles, stopWatching } from "../files/index.ts";
import {
  clearLocalRunStorageReports,
  loadRunHistory,
  selectRun,
  startRunSelection,
} from "../history/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { waitFor } from "../record/server-wait.ts";
import {
  clearSelectedWorkflowState,
  showError,
  useDesktopStore,
  type DesktopState,
} from "../record/index.ts";
import { loadVersions } from "../versions/index.ts";
import { loadOpenProject, reloadIncompleteProject } from "./load-open-project.ts";
import { refreshLocalProjects, refreshServerProjects, waitForServerList } from "./project-lists.ts";
import { connectWorkspaceForAction } from "./workspaces.ts";

/** So long whoever comes back to an open project waits to hear whether there is a newer version. */
const NEWS_MS = 2000;

let opening = new AbortController();

/** One that still waits for the server gives way to a later one. */
function startOpening(): AbortSignal {
  opening.abort();
  opening = new AbortController();
  return opening.signal;
}

/** For what opens after a wait: whether the user has stayed, and opened nothing else since. */
export function noteOpening(): () => boolean {
  const { signal } = opening;
  return () => !signal.aborted;
}

/** Tells whether the project is still open whose content is on its way from the server, while there is one. */
let isHalfOpen: (() => boolean) | undefined;

/** An opening that still waits for the server opens nothing any more. */
export function cancelOpening(): void {
  startOpening();
  if (isHalfOpen?.()) useDesktopStore.setState({ ...clearSelectedWorkflowState(), loading: false });
  isHalfOpen = undefined;
}

/**
 * Opens a project, on this machine where it has a side there. Answers whether it is open; versions,
 * structure and environment follow as they come.
 */
export async function selectWorkflow(projectId: string, source?: ProjectSource): Promise<boolean> {
  const findProject = () => useDesktopStore.getState().workflows.find(({ id }) => id === projectId);
  const side = source ?? (findProject()?.local ? "local" : "server");
  const { selectedWorkflow, selectedProjectSource } = useDesktopStore.getState();
  if (selectedWorkflow === projectId && selectedProjectSource === side) {
    if (side === "server") return returnToServerProject(findProject);
    await reloadIncompleteProject();
    return true;
  }
  if (!(await leaveOpenProject("actionSwitchProject"))) return false;
  const signal = startOpening();
  const limit = AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]);
  if (side === "server") {
    const isReached = waitForServerList().then(
      () => limit.aborted || !findProject()?.server || connectServer(),
    );
    const answer = await waitFor(isReached, limit);
    if (signal.aborted) return false;
    if (limit.aborted) showError(translateDesktop("serverAnswerMissing"));
    if (limit.aborted || !answer) return false;
  } else {
    // Its package may have got an id since the page has heard of it, such as from the terminal.
    const currentId = await window.orvantaDesktop.findCurrentProjectId(projectId);
    if (signal.aborted) return false;
    if (currentId !== projectId) {
      await refreshLocalProjects();
      return selectWorkflow(currentId, side);
    }
  }
  const project = findProject();
  const summary = project && selectProjectSummarySource(project, side);
  if (!summary) {
    await tellMissingSide(projectId, side);
    return false;
  }

  leaveShownRun();
  useDesktopStore.setState((state) => createOpenedProjectPatch(state, project, summary, side));
  const isOpen = noteOpenProject();
  // A server that takes its time holds up nothing that lies on this machine.
  const versions = project.server && loadVersions(projectId);
  showOpenRun();
  if (side === "local") {
    await loadOpenProject();
    // Where its folder has gone since the lists were read, its card says so from now on.
    if (isOpen() && useDesktopStore.getState().output.type === "error") void refreshLocalProjects();
    return isOpen();
  }
  isHalfOpen = isOpen;
  const loaded = Promise.all([loadOpenProject(), versions]).finally(() => {
    if (isHalfOpen === isOpen) isHalfOpen = undefined;
  });
  // What takes longer comes while the user looks at the rest.
  await waitFor(loaded, limit);
  return isOpen();
}

/**
 * Others may have run or published the open project since. What the user has there stays: the run that they look at,
 * the conversation, and what they have entered.
 */
async function returnToServerProject(
  findProject: () => ProjectSummary | undefined,
): Promise<boolean> {
  const isOpen = noteOpenProject();
  if (isAuthenticatedConnection(useDesktopStore.getState().connection)) {
    void loadRunHistory();
    await waitFor(refreshServerProjects({ keepsKnown: true }), AbortSignal.timeout(NEWS_MS));
    if (!isOpen()) return false;
  }
  const isRenewed = takeNewestVersion(findProject());
  if (isRenewed) await waitFor(loadOpenProject(), AbortSignal.timeout(ANSWER_MS));
  else await reloadIncompleteProject();
  return true;
}

/** Answers whether it is another one than before. */
function takeNewestVersion(project?: ProjectSummary): boolean {
  const summary = project && selectProjectSummarySource(project, "server");
  if (!summary) return false;
  const { latest: latestVersion, nextVersion } = summary;
  const selectedTarget = readServerTarget(summary);
  if (selectedTarget === useDesktopStore.getState().selectedTarget) return false;
  useDesktopStore.setState({ selectedTarget, latestVersion, nextVersion, structure: null });
  void loadVersions(summary.id);
  return true;
}

/** What is still being read for it no longer counts. */
function leaveShownRun(): void {
  startRunSelection();
  clearLocalRunStorageReports();
}

/** Whoever comes back to a run that goes on, or has just asked them something, wants to see it. */
function showOpenRun(): void {
  const run = readOpenRuns(useDesktopStore.getState()).find(
    ({ status, conversationId }, place) =>
      !conversationId && (status === "running" || (status === "waiting_for_input" && place === 0)),
  );
  if (run) void selectRun(run.runId, { revealHistory: false });
}

async function connectServer(): Promise<boolean> {
  const { connection } = useDesktopStore.getState();
  return (
    isWorkspaceConnectionActive(connection, "server", true) || connectWorkspaceForAction("server")
  );
}

async function tellMissingSide(projectId: string, side: ProjectSource): Promise<void> {
  if (side === "local") {
    const builtinProjects = await window.orvantaDesktop.listBuiltinProjects().catch(() => []);
    const removed = builtinProjects.find(({ workflowId }) => workflowId === projectId);
    const message = removed
      ? translateDesktop("builtinProjectRemoved", { name: removed.name })
      : translateDesktop("localProjectNotFound");
    showError(message, 404);
    return;
  }
  const { connection, serverWorkflowsStatus, output } = useDesktopStore.getState();
  const { apiKey, status, user } = connection;
  if (!apiKey.trim() || (status === "connected" && !user)) return askToSignIn();
  // Nobody knows what the account may see there. Why the list has failed may stand there already.
  if (serverWorkflowsStatus === "failed" && output.type === "error") return;
  if (serverWorkflowsStatus === "failed" || status === "error") return showServerLost();
  showError(translateDesktop("serverProjectAccessDenied"), 404);
}

/** The version of a project on the server that is opened. */
function readServerTarget({ latest, hasDraft }: ProjectSummary): string {
  return latest ?? (hasDraft ? "draft" : "latest");
}

function createOpenedProjectPatch(
  state: DesktopState,
  { latest, nextVersion }: ProjectSummary,
  summary: ProjectSummary,
  side: ProjectSource,
): Partial<DesktopState> {
  const { id, name } = summary;
  const hasExecutor = projectUsesExecutor(state.workflows, id, side);
  const runs = side === "local" && hasExecutor ? (state.localRunRecords[id] ?? []) : [];
  return {
    ...createOpenedPatch(),
    selectedWorkflow: id,
    selectedWorkflowName: name,
    selectedProjectSource: side,
    selectedTarget: side === "local" ? "dev" : readServerTarget(summary),
    latestVersion: latest,
    nextVersion,
    runHistory: summarizeLocalRunRecords(runs),
    workspaceCenterView: hasExecutor ? "run" : "kanban",
  };
}

/** What every opening begins with, so that no view ever shows fields of two projects. */
function createOpenedPatch(): Partial<DesktopState> {
  return {
    ...clearSelectedWorkflowState(),
    workspaceDiagnostic: null,
    terminalOpen: false,
  };
}

function findFolder(folderId: string) {
  return useDesktopStore.getState().localWorkspaceFolders.find(({ id }) => id === folderId);
}

/** Opens a folder that is registered beside the projects. Answers whether it is open. */
export async function selectWorkspaceFolder(folderId: string): Promise<boolean> {
  const { selectedWorkspaceFolderId } = useDesktopStore.getState();
  const folder = findFolder(folderId);
  if (!folder?.available) {
    showError(`Local workspace folder "${folderId}" is unavailable.`, 404);
    return false;
  }
  if (selectedWorkspaceFolderId === folderId) return true;
  if (!(await leaveOpenProject("actionSwitchWorkspace"))) return false;

  startOpening();
  const isOpen = () => useDesktopStore.getState().selectedWorkspaceFolderId === folderId;
  leaveShownRun();
  useDesktopStore.setState({
    ...createOpenedPatch(),
    selectedWorkspaceFolderId: folderId,
    selectedWorkflowName: folder.name,
    workspaceCenterView: "files",
    loading: true,
    output: { type: "json", data: { folderId, name: folder.name } },
  });
  try {
    await loadFolderFiles(folderId);
    if (!isOpen()) return false;
    useDesktopStore.setState({ loading: false });
    return true;
  } catch (error) {
    if (!isOpen()) return false;
    stopWatching();
    useDesktopStore.setState({ ...clearSelectedWorkflowState(), loading: false });
    await refreshLocalProjects();
    // One that is gone has a card that says so.
    if (findFolder(folderId)?.available) showError(error);
    return false;
  }
}

/** Forgets a folder, which stays on the disk. */
export async function removeWorkspaceFolder(folderId: string): Promise<boolean> {
  const isOpen = () => useDesktopStore.getState().selectedWorkspaceFolderId === folderId;
  if (isOpen() && !(await leaveOpenProject("actionSwitchWorkspace"))) return false;
  try {
    await window.orvantaDesktop.removeLocalWorkspaceFolderRegistration(folderId);
  } catch (error) {
    showError(error);
    return false;
  }
  if (isOpen()) {
    stopWatching();
    useDesktopStore.setState(clearSelectedWorkflowState());
  }
  useDesktopStore.setState(({ localWorkspaceFolders }) => ({
    localWorkspaceFolders: localWorkspaceFolders.filter(({ id }) => id !== folderId),
  }));
  return true;
}

async function leaveOpenProject(actionKey: MessageKey<"desktop">): Promise<boolean> {
  return ensureSavedBeforeAction(translateDesktop(actionKey));
}
