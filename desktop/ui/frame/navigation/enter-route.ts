/** Takes the window to where its address leads. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import {
  cancelOpening,
  createNewestCheck,
  dismissError,
  hasUnsavedChanges,
  openConversation,
  openWorkspaceDiagnostic,
  readOpenConversations,
  selectRun,
  selectWorkflow,
  selectWorkspaceFolder,
  showError,
  useDesktopStore,
  type DesktopState,
} from "../../store/index.ts";
import type { ProjectOpeningState } from "../opening-overlay/index.ts";
import {
  buildRouteHash,
  buildWorkspaceHash,
  replaceDesktopRoute,
  type DesktopRoute,
  type WorkspaceRoute,
} from "../routes/index.ts";
import { confirmDiscardDrafts, flushEditorToStore } from "./drafts.ts";
import { useFrame } from "./frame-state.ts";
import { readOpenRoute } from "./open-route.ts";
import { settleUnsavedWork } from "./unsaved-work.ts";

/** Until then nobody knows whether a project is there. */
const listsLoaded = Promise.withResolvers<void>();

export function tellListsLoaded(): void {
  listsLoaded.resolve();
}

const startRouteAction = createNewestCheck();

/** Who asks for another place no longer wants the one before. Answers whether this wish still counts. */
function takeRouteAction(): () => boolean {
  cancelOpening();
  return startRouteAction();
}

export async function handleRouteChange(route: DesktopRoute): Promise<void> {
  if (route.view === "home") return enterHome();
  if (route.view === "settings") return enterSettings();
  if (route.view === "folder") return openFolderRoute(route.folderId);
  return openWorkspaceRoute(route);
}

/** The window stays where it is, whatever comes of what was to be opened. */
export function leaveOpening(): void {
  takeRouteAction();
  useFrame.setState({ projectOpening: undefined });
  restoreAddress();
}

async function enterHome(): Promise<void> {
  const isCurrent = takeRouteAction();
  const mayLeave = !isInWorkspace() || (await confirmLeaveWorkspace());
  if (!isCurrent()) return;
  if (mayLeave) showHomeRoute();
  else restoreAddress();
}

/** The open project or folder stays as it is. */
export function showHomeRoute(): void {
  takeRouteAction();
  useFrame.setState({ activeView: "home", projectOpening: undefined });
  replaceDesktopRoute({ view: "home" });
}

/** Unsaved files stay open, and unsaved. */
async function confirmLeaveWorkspace(): Promise<boolean> {
  flushEditorToStore();
  const mayLeaveFiles =
    !hasUnsavedChanges() ||
    (await requestDesktopConfirm({
      title: translateDesktop("leaveWorkspaceTitle"),
      description: translateDesktop("leaveWorkspaceDescription"),
      confirmLabel: translateDesktop("leaveWorkspaceConfirm"),
      cancelLabel: translateDesktop("keepEditing"),
      tone: "warning",
    }));
  return mayLeaveFiles && confirmDiscardDrafts(translateDesktop("actionLeaveWorkspace"));
}

async function enterSettings(): Promise<void> {
  const isCurrent = takeRouteAction();
  const isLeavingWorkspace = isInWorkspace();
  const mayLeave =
    !isLeavingWorkspace || (await confirmDiscardDrafts(translateDesktop("actionOpenSettings")));
  if (!isCurrent()) return;
  if (!mayLeave) {
    restoreAddress();
    return;
  }
  flushEditorToStore();
  useFrame.setState({
    activeView: "settings",
    settingsReturnView: isLeavingWorkspace && readOpenRoute() ? "workspace" : "home",
    projectOpening: undefined,
  });
}

async function openFolderRoute(folderId: string): Promise<void> {
  await openPlace({
    hash: buildRouteHash({ view: "folder", folderId }),
    opening: {
      key: `folder:${folderId}`,
      title: translateDesktop("folderOpeningTitle"),
      detail: translateDesktop("folderOpeningDetail"),
    },
    select: () => selectWorkspaceFolder(folderId),
  });
}

async function openWorkspaceRoute(route: WorkspaceRoute): Promise<void> {
  const { source, projectId } = route;
  await openPlace({
    hash: buildWorkspaceHash(projectId, { source }),
    opening: {
      key: `${source}:${projectId}`,
      title: translateDesktop("projectOpeningTitle"),
      detail: translateDesktop("projectOpeningDetail"),
    },
    select: () => selectWorkflow(projectId, source),
    afterwards: (isCurrent) => showNamedRun(route, isCurrent),
  });
}

interface Place {
  /** Its address, without a run. */
  hash: string;
  opening: ProjectOpeningState;
  /** Answers whether it is open. */
  select: () => Promise<boolean>;
  afterwards?: (isCurrent: () => boolean) => Promise<void>;
}

/** Whether the last opening has ended in the workspace. */
let hasOpened = false;

async function openPlace(place: Place): Promise<void> {
  const { hash, opening } = place;
  const isCurrent = takeRouteAction();
  dismissError();
  useFrame.setState({ isLoginOpen: false, isNewProjectOpen: false });
  const openHash = readOpenHash();
  if (openHash && openHash !== hash) {
    const mayLeave = await settleUnsavedWork(translateDesktop("actionSwitchProject"));
    if (!isCurrent()) return;
    if (!mayLeave) {
      restoreAddress();
      return;
    }
  }
  hasOpened = false;
  useFrame.setState({ projectOpening: opening });
  try {
    await showPlace(place, isCurrent);
  } finally {
    // Not that of a later opening.
    if (useFrame.getState().projectOpening === opening) {
      useFrame.setState({ projectOpening: undefined });
    }
  }
}

function readOpenHash(): string | undefined {
  const route = readOpenRoute();
  return route && buildRouteHash(route);
}

async function showPlace({ select, afterwards }: Place, isCurrent: () => boolean): Promise<void> {
  await listsLoaded.promise;
  if (!isCurrent()) return;
  const isOpen = await select();
  if (!isCurrent()) return;
  if (!isOpen) {
    restoreAddress();
    return;
  }
  hasOpened = true;
  useFrame.setState({ activeView: "workspace" });
  await afterwards?.(isCurrent);
}

/** Shows what the address of an open project tells beside the project itself. */
async function showNamedRun(route: WorkspaceRoute, isCurrent: () => boolean): Promise<void> {
  const state = useDesktopStore.getState();
  const { source, runId } = route;
  // On the server, others may have gone on in the one that the user comes back to.
  const currentId = source === "server" ? readCurrentConversationId(state) : undefined;
  const conversationId = route.conversationId ?? currentId;
  const projectId = state.selectedWorkflow;
  if (projectId !== route.projectId) restoreAddress(); // It has got another id.
  const isConversationGone = conversationId && !(await openConversation(conversationId));
  if (!isCurrent()) return;
  if (runId) {
    await selectRun(runId);
    if (!isConversationGone || !isCurrent()) return;
    // What is left of it is the record of its run. On this machine, the user has deleted it.
    if (source === "server") showError(translateDesktop("conversationNotFoundRecovered"));
    await openWorkspaceDiagnostic("diagram", { runId });
    return;
  }
  // Whoever comes back to a project that stayed open finds the run that they looked at.
  if (source === "server" || state.selectedRun) return;
  const lastRun = state.localRunRecords[projectId]?.[0];
  if (lastRun?.interrupted && !lastRun.conversationId) {
    await selectRun(lastRun.runId, { revealHistory: false });
  }
}

function isInWorkspace(): boolean {
  return useFrame.getState().activeView === "workspace";
}

/** The address tells of what is in sight. */
export function restoreAddress(): void {
  const { activeView } = useFrame.getState();
  const openRoute = activeView === "workspace" ? readOpenRoute() : undefined;
  replaceDesktopRoute(openRoute ?? { view: activeView === "settings" ? "settings" : "home" });
}

/**
 * The open project may get another id, and the user may turn from the run or the conversation that the address names
 * to another one. Called once for each page.
 */
export function followOpenProject(): void {
  useDesktopStore.subscribe((state, before) => {
    // Where there was none yet, the first one to come takes nobody away from the run in the address.
    const run = before.selectedRun;
    const conversationId = readCurrentConversationId(before);
    const isOther =
      state.selectedWorkflow !== before.selectedWorkflow ||
      // All runs of a conversation are one place.
      (run && !run.conversationId && run.runId !== state.selectedRun?.runId) ||
      (conversationId !== undefined && conversationId !== readCurrentConversationId(state));
    if (isOther && isInWorkspace() && !useFrame.getState().projectOpening) restoreAddress();
  });
}

function readCurrentConversationId(state: DesktopState): string | undefined {
  return readOpenConversations(state)[state.selectedWorkflow]?.activeConversationId;
}

/** The tab of the view in sight, while a workspace is shown. */
export const focusEntryRef: { current: HTMLButtonElement | null } = { current: null };

/** Nothing where the opening has failed: the focus goes back to where it was. */
export function resolveProjectOpeningCloseFocus(): HTMLElement | null {
  return hasOpened ? focusEntryRef.current : null;
}
