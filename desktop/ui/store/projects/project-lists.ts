/** The lists of projects: those on the server and those on this machine. */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import {
  createWorkflowLoadIssues,
  listLocalProjectsForStore,
  listLocalWorkspaceFoldersForStore,
  readListedProjects,
  type ServerWorkflowSummary,
} from "../../model/projects/index.ts";
import { apiClient, formatApiResponseError, type ApiResponse } from "../../server/index.ts";
import { checkRefusal, noteAccountConnection } from "../connection/index.ts";
import { createProjectListsPatch, listOpenServerProject } from "../record/list-patches.ts";
import {
  createNewestCheck,
  showError,
  useDesktopStore,
  type DesktopState,
} from "../record/index.ts";
import { followProjectIds } from "./move-project.ts";

/** The server's list, while it is on its way. */
let serverList: Promise<void> = Promise.resolve();

export function noteServerList(reading: Promise<void>): void {
  serverList = reading;
}

/** For whatever is on the server alone. */
export function waitForServerList(): Promise<void> {
  return serverList;
}

/** Only the newest one writes. */
const startRefresh = createNewestCheck();

/**
 * False when the list could not be loaded; true otherwise, also when a later answer took its place. `keepsKnown`
 * is for a look at what others have changed: where that fails, the list stays as it was.
 */
export async function refreshServerProjects({ keepsKnown = false } = {}): Promise<boolean> {
  const isNewest = startRefresh();
  const server = noteAccountConnection();
  if (!server) return false;
  const { serverWorkflows: known, serverWorkflowsStatus: status } = useDesktopStore.getState();
  const answer = await apiClient.listWorkflows();
  if (!isNewest() || !server.isCurrent()) return true;
  const isLoaded = answer.errCode === 0;
  if (!isLoaded && keepsKnown && status !== "unread") return false;
  const change = createServerListPatch(useDesktopStore.getState(), answer, known);
  if (isLoaded) useDesktopStore.setState(change);
  else showError(formatApiResponseError(answer), answer.errCode, { change });
  if (answer.errCode === 401) await checkRefusal();
  return isLoaded;
}

/**
 * What an answer to the request for the server's projects changes of the lists. A failed one leaves only the
 * project that is open: what the user types there can be saved when the server is back, or after a sign-in.
 * `known` is the list as it was when the server was asked: what this window has made there since is missing in
 * the answer, and stays.
 */
export function createServerListPatch(
  state: DesktopState,
  { errCode, data }: ApiResponse<ServerWorkflowSummary[]>,
  known: ServerWorkflowSummary[],
): Partial<DesktopState> {
  const listed = readListedProjects(data);
  const made = state.serverWorkflows.filter(({ id }) =>
    [...known, ...listed].every((project) => project.id !== id),
  );
  const serverWorkflows = errCode === 0 ? [...listed, ...made] : listOpenServerProject(state);
  return createProjectListsPatch(state, {
    serverWorkflows,
    serverWorkflowsStatus: errCode === 0 ? "read" : "failed",
    workflowLoadIssues: createWorkflowLoadIssues(serverWorkflows),
  });
}

export async function refreshLocalProjects(): Promise<void> {
  showLocalLists(await readLocalLists());
}

/** For a project that was opened or made where another one was: the host says what has become of that. */
export async function refreshReplacedProjects({
  id,
  folderPath,
}: LocalProjectSummary): Promise<void> {
  const { localProjects } = useDesktopStore.getState();
  const isReplacing = localProjects.some(
    (other) => other.folderPath === folderPath && other.id !== id,
  );
  if (isReplacing) await refreshLocalProjects();
}

interface LocalLists {
  projects: Awaited<ReturnType<typeof listLocalProjectsForStore>>;
  folders: Awaited<ReturnType<typeof listLocalWorkspaceFoldersForStore>>;
  error: unknown;
}

export async function readLocalLists(): Promise<LocalLists> {
  const bridge = window.orvantaDesktop;
  const before = useDesktopStore.getState();
  const [projects, folders] = await Promise.all([
    listLocalProjectsForStore(bridge),
    listLocalWorkspaceFoldersForStore(bridge),
  ]);
  await followProjectIds(projects.localProjects);
  const { localProjects, localWorkspaceFolders } = useDesktopStore.getState();
  // What the user has opened or removed meanwhile may be missing here, or still stand here.
  const isOutdated =
    localProjects !== before.localProjects ||
    localWorkspaceFolders !== before.localWorkspaceFolders;
  if (isOutdated) return readLocalLists();
  return { projects, folders, error: projects.error ?? folders.error };
}

/** With what else changes. A list that could not be read is empty, and the user is told why. */
export function showLocalLists(
  { projects, folders, error }: LocalLists,
  other?: Partial<DesktopState>,
): void {
  const { localProjects, hydrated } = projects;
  const lists = createProjectListsPatch(useDesktopStore.getState(), {
    localProjects,
    localProjectsHydrated: hydrated,
    localWorkspaceFolders: folders.folders,
  });
  const change = { ...lists, ...other };
  if (error === undefined) useDesktopStore.setState(change);
  else showError(error, -1, { change });
}
