/*
 * Puts together the whole window: the start surface until the start is done, then the active view
 * with the status bar, dialogs and overlays around it. What is shown comes from the frame's state,
 * and the callbacks mostly lead back into navigation, which changes that state and so renders this
 * again. A project being opened takes precedence over the dialogs.
 */
import { DesktopConfirmDialogHost, TooltipHost } from "../kit/overlays/index.ts";
import { findTaskTarget, HomePage, type RecentRunTask } from "../home/index.ts";
import { ProjectInvitationDialog } from "../projects/invitation/index.ts";
import { NewProjectDialog } from "../projects/new-project/index.ts";
import { LoginDialog } from "../settings/account/index.ts";
import { InstalledDesktopReleaseNotesDialog } from "../settings/release-notes/index.ts";
import {
  loadWorkflows,
  refreshServerProjects,
  revalidateConnection,
  useDesktopStore,
} from "../store/index.ts";
import styles from "./app.module.css";
import { launchDeveloperAssistant } from "./assistant/index.ts";
import { ErrorOutput } from "./error-output/index.ts";
import {
  leaveOpening,
  navigateToFolder,
  navigateToRun,
  navigateToWorkspace,
  openInvitationDialog,
  openLoginDialog,
  openNewProjectDialog,
  openSettings,
  resolveProjectOpeningCloseFocus,
  useFrame,
} from "./navigation/index.ts";
import { ProjectOpeningOverlay } from "./opening-overlay/index.ts";
import { RunNews } from "./run-news.tsx";
import { SettingsFrame } from "./settings-frame.tsx";
import { DesktopStartupSurface, useStart } from "./start/index.ts";
import { StatusBar } from "./status-bar/index.ts";
import { WorkspaceFrame } from "./workspace-frame/index.ts";

/** The frame around every screen. */
export function App() {
  // Each value has a selector of its own, so a change elsewhere in the frame's state doesn't
  // render the whole window again.
  const phase = useStart((state) => state.phase);
  const error = useStart((state) => state.error);
  const view = useFrame((state) => state.activeView);
  const opening = useFrame((state) => state.projectOpening);
  const isLoginOpen = useFrame((state) => state.isLoginOpen);
  const isNewProjectOpen = useFrame((state) => state.isNewProjectOpen);
  const isInvitationOpen = useFrame((state) => state.isInvitationOpen);
  // This return has to stay below the hooks, since React needs the same hooks in the same order at
  // each render. Until the phase is "running", no view, dialog or host from below is mounted.
  if (phase !== "running") return <DesktopStartupSurface error={error} />;
  // While opening is set, the overlay stands in for the confirm dialog and the release notes, and
  // the other dialogs are held back. Their flags stay set, so they can return afterwards. The
  // invitation stays mounted with open false while the login is open: with both flags set, the
  // login shows first and the invitation follows once it closes. The new-project dialog is
  // unmounted instead, so its local state is lost.
  return (
    <div className={styles.frame}>
      {view === "home" && (
        <HomePage
          openingProjectKey={opening?.key}
          onSelectProject={navigateToWorkspace}
          onSelectFolder={navigateToFolder}
          onOpenRunTask={openRunTask}
          onNewProject={openNewProjectDialog}
          onOpenSettings={() => openSettings()}
          onOpenLogin={openLoginDialog}
          onJoinCloudProject={openInvitationDialog}
        />
      )}
      {view === "settings" && <SettingsFrame />}
      {view === "workspace" && <WorkspaceFrame />}
      <ErrorOutput onOpenLogin={openLoginDialog} />
      <StatusBar
        view={view}
        onOpenSettings={() => openSettings("system")}
        onRetryConnection={() => void revalidateConnection()}
      />
      {opening ? (
        <ProjectOpeningOverlay
          state={opening}
          onCancel={leaveOpening}
          resolveFocusAfterClose={resolveProjectOpeningCloseFocus}
        />
      ) : (
        <>
          <DesktopConfirmDialogHost />
          <InstalledDesktopReleaseNotesDialog />
        </>
      )}
      <LoginDialog
        open={isLoginOpen && !opening}
        onOpenChange={(isOpen) => useFrame.setState({ isLoginOpen: isOpen })}
        onLoginSuccess={loadProjectsOfAccount}
      />
      {isInvitationOpen && (
        <ProjectInvitationDialog
          open={!isLoginOpen && !opening}
          onClose={() => useFrame.setState({ isInvitationOpen: false })}
          onRequestLogin={openLoginDialog}
          onAccepted={refreshServerProjects}
          onOpenProject={(projectId) => navigateToWorkspace(projectId, "server")}
        />
      )}
      {isNewProjectOpen && !opening && (
        <NewProjectDialog
          onClose={() => useFrame.setState({ isNewProjectOpen: false })}
          onCreated={(projectId) => navigateToWorkspace(projectId, "local")}
        />
      )}
      <TooltipHost />
      <RunNews />
    </div>
  );
}

/**
 * Runs after a successful login. It reads the store at that moment, so the answer fits what is
 * open then, not what was open when the dialog appeared: "server" gives selectDefault false, any
 * other source gives true.
 */
function loadProjectsOfAccount(): void {
  // Whoever signs in again while a project of the server is open goes on with it.
  const isServerOpen = useDesktopStore.getState().selectedProjectSource === "server";
  void loadWorkflows({ selectDefault: !isServerOpen });
}

/**
 * Opens a run chosen on the home page. The task's workflowId serves as the projectId when the way
 * leads to the run itself.
 */
function openRunTask(task: RecentRunTask): void {
  const { source, workflowId, runId, conversationId } = task;
  const target = findTaskTarget(task);
  // A task with a target is a run of the assistant, so its conversation opens beside that target
  // rather than in a project's own view.
  if (target) void launchDeveloperAssistant(target, { runId, conversationId });
  else navigateToRun({ source, projectId: workflowId, runId, conversationId });
}
