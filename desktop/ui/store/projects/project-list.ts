/** The one list of local and server projects, and the folders beside it. */
import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type { LocalWorkspaceOpenResult } from "../../../host/local-projects/types.ts";
import { requestDesktopAlert } from "../../kit/question/index.ts";
import { replaceFolder } from "../../model/files/index.ts";
import { findOpenProject, type ProjectSummary } from "../../model/projects/index.ts";
import { apiClient, formatApiResponseError } from "../../server/index.ts";
import {
  createLocalListsPatch,
  createServerListPatch,
  noteConnection,
  readLocalLists,
  selectWorkspace,
  setActiveWorkspaceId,
  setConnection,
} from "../connection/index.ts";
import { ensureSavedBeforeAction, loadVersions } from "../files/index.ts";
import { createErrorOutput } from "../record/output.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { selectWorkflow, selectWorkspaceFolder } from "./opening.ts";

/** Counts the loads: only the newest one writes. */
let workflowLoadEpoch = 0;

/** The server's list, while it is on its way. */
let serverList: Promise<void> = Promise.resolve();

/** For whatever is on the server alone. */
export function waitForServerList(): Promise<void> {
  return serverList;
}

/**
 * Reads all projects and folders, and opens the project that changed last where none is open, unless told
 * otherwise. It settles when those of this machine are there: a server may take its time.
 */
export async function loadWorkflows({ selectDefault = true } = {}): Promise<void> {
  const epoch = (workflowLoadEpoch += 1);
  const isLatest = () => epoch === workflowLoadEpoch;
  useDesktopStore.setState({ loading: true });
  const localLists = readLocalLists();
  serverList = loadServerList({ isLatest, localLists, selectDefault });
  const lists = await localLists;
  if (!isLatest()) return;
  useDesktopStore.setState((state) => createLocalListsPatch(state, lists));
  const { selectedWorkflow, selectedWorkspaceFolderId } = useDesktopStore.getState();
  if (selectDefault && !selectedWorkflow && !selectedWorkspaceFolderId) await openFirstProject();
}

interface ListLoad {
  isLatest(): boolean;
  localLists: ReturnType<typeof readLocalLists>;
  selectDefault: boolean;
}

async function loadServerList({ isLatest, localLists, selectDefault }: ListLoad): Promise<void> {
  const server = noteConnection();
  const hasAccess = server.serverUrl !== "" && server.apiKey !== "";
  const known = useDesktopStore.getState().serverWorkflows;
  const [answer, { error }] = await Promise.all([
    hasAccess ? apiClient.listWorkflows() : { errCode: 0, errMessage: "", data: known },
    localLists,
  ]);
  if (!isLatest()) return;
  if (!server.isCurrent()) {
    useDesktopStore.setState({ loading: false });
    return;
  }
  const { errCode } = answer;
  const before = useDesktopStore.getState();
  useDesktopStore.setState((state) => ({
    ...createServerListPatch(state, answer),
    loading: false,
    // What is wrong on this machine is told first, and that the server is away, by the status bar.
    ...(errCode !== 0 &&
      error === undefined &&
      !(errCode === -1 && state.connection.status === "error") && {
        output: createErrorOutput(formatApiResponseError(answer), errCode),
      }),
  }));
  if (errCode === 401) setConnection({ user: undefined });
  const now = useDesktopStore.getState();
  const open = findOpenProject(now);
  if (open?.local && open.server && !findOpenProject(before)?.server) void showServerSide(open);
  const isLost = errCode === 0 && now.selectedWorkflow !== "" && !open?.local;
  if (selectDefault && isLost) void openFirstProject();
}

/** For a local project that was opened before anybody knew that the server has it, too. */
async function showServerSide({ id, latest, nextVersion }: ProjectSummary): Promise<void> {
  useDesktopStore.setState({ latestVersion: latest, nextVersion });
  await loadVersions(id);
}

async function openFirstProject(): Promise<void> {
  const first = useDesktopStore.getState().workflows.find(({ local }) => local);
  if (first) await selectWorkflow(first.id);
}

/** Lets the user choose a folder, and opens what it holds: a project, or just files. */
export async function importLocalFolder(): Promise<void> {
  // Whatever is open gives way to the folder.
  const action = translateDesktop("actionSwitchWorkspace");
  if (!(await ensureSavedBeforeAction(action)) || !(await selectWorkspace("local"))) return;
  useDesktopStore.setState({ loading: true });
  let opened: LocalWorkspaceOpenResult | null;
  try {
    opened = await window.orvantaDesktop.openLocalWorkspaceDirectory();
  } catch (error) {
    useDesktopStore.setState({ loading: false });
    showError(error);
    await tellUnrecognizedFolder(error);
    return;
  }
  useDesktopStore.setState({ loading: false });
  if (!opened) return;
  setActiveWorkspaceId("local");
  if (opened.kind === "project") {
    const { project } = opened.result;
    useDesktopStore.setState((state) => createLocalProjectPatch(state, project));
    await selectWorkflow(project.id, "local");
  } else {
    const { folder } = opened.result;
    useDesktopStore.setState(({ localWorkspaceFolders }) => ({
      localWorkspaceFolders: replaceFolder(localWorkspaceFolders, folder),
    }));
    await selectWorkspaceFolder(folder.id);
  }
}

async function tellUnrecognizedFolder(error: unknown): Promise<void> {
  await requestDesktopAlert({
    tone: "warning",
    title: translateDesktop("unrecognizedProjectTitle"),
    description: translateDesktop("unrecognizedProjectDescription"),
    details: [translateOrvantaError(error)],
    confirmLabel: translateDesktop("gotIt"),
  });
}
