import { findOpenProject, type ProjectSummary } from "../../model/projects/index.ts";
import { apiClient, formatApiResponseError } from "../../server/index.ts";
import { checkRefusal, noteConnection } from "../connection/index.ts";
import { createNewestCheck, showError, useDesktopStore } from "../record/index.ts";
import { loadVersions } from "../versions/index.ts";
import { createSuccess } from "./answers.ts";
import { selectWorkflow } from "./opening.ts";
import {
  createServerListPatch,
  noteServerList,
  readLocalLists,
  showLocalLists,
} from "./project-lists.ts";

/** Only the newest one writes. */
const startLoad = createNewestCheck();

interface LoadOptions {
  selectDefault?: boolean;
  /** Called when those of this machine are in the lists: to open one may take its time. */
  onListed?(): void;
}

/**
 * Reads all projects and folders, and opens the project that changed last where none is open, unless told
 * otherwise. It settles when that is open, but doesn't wait for the server.
 */
export async function loadWorkflows({
  selectDefault = true,
  onListed,
}: LoadOptions = {}): Promise<void> {
  const isLatest = startLoad();
  useDesktopStore.setState(({ serverWorkflowsStatus: status }) => ({
    loading: true,
    // It is asked for once more.
    serverWorkflowsStatus: status === "failed" ? "unread" : status,
  }));
  const localLists = readLocalLists();
  noteServerList(loadServerList({ isLatest, localLists, selectDefault }));
  const lists = await localLists;
  if (!isLatest()) return onListed?.();
  // Unless this is a part of something else that is being done.
  showLocalLists(lists, { loading: useDesktopStore.getState().projectAction !== null });
  onListed?.();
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
    hasAccess ? apiClient.listWorkflows() : createSuccess(known),
    localLists,
  ]);
  if (!isLatest()) return;
  if (!server.isCurrent()) return;
  const { errCode } = answer;
  const before = useDesktopStore.getState();
  const change = createServerListPatch(before, answer, known);
  // What is wrong on this machine is told first, and that the server is away, by the status bar.
  const isAway = answer.isUnanswered && before.connection.status === "error";
  const isTold = error !== undefined || isAway;
  if (errCode === 0 || isTold) useDesktopStore.setState(change);
  else showError(formatApiResponseError(answer), errCode, { change });
  if (errCode === 401) await checkRefusal();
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
