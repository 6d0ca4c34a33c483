import { useEffect } from "react";
import { setWorkspaceCenterView, useDesktopStore } from "../../store/index.ts";
import {
  readWorkspacePlace,
  resolveWorkspaceView,
  WorkspaceCentre,
} from "../../workspace/views/index.ts";
import { WorkspaceActivityRail } from "../activity-rail/index.ts";
import {
  DeveloperAssistantPanel,
  openDeveloperAssistant,
  useAssistantActivity,
} from "../assistant/index.ts";
import {
  focusEntryRef,
  navigateBack,
  openSettings,
  selectWorkspaceView,
  showHomeRoute,
  useFrame,
} from "../navigation/index.ts";
import { useResolvedTheme } from "../preferences/index.ts";
import { TopBar } from "../top-bar/index.ts";
import { useOpenProject } from "./use-open-project.ts";
import styles from "./workspace-frame.module.css";

/** The open project or folder: the rail leads to its views, one of which is in sight. */
export function WorkspaceFrame() {
  const isFolder = useDesktopStore((state) => state.selectedWorkspaceFolderId !== undefined);
  const source = useDesktopStore((state) => state.selectedProjectSource);
  const project = useOpenProject();
  const isDark = useResolvedTheme() === "dark";
  const wanted = useDesktopStore((state) => state.workspaceCenterView);
  const view = resolveWorkspaceView(wanted, readWorkspacePlace(isFolder, project?.projectType));
  useEffect(() => {
    if (view !== wanted) setWorkspaceCenterView(view);
  }, [view, wanted]);
  const assistant = useAssistantActivity();
  // Nobody changes a project of the server, or one that comes with the application.
  const isAssisted = source === "local" && (isFolder || project?.local?.origin === "user");
  const isEmpty = useDesktopStore((state) => !state.selectedWorkflow) && !isFolder;
  // Whoever has left a project that was still opening may be on the way to another one.
  const isOpening = useFrame((state) => state.projectOpening !== undefined);
  useEffect(() => {
    if (isEmpty && !isOpening) showHomeRoute();
  }, [isEmpty, isOpening]);

  return (
    <div className={styles.workspace}>
      <TopBar project={project} onBack={navigateBack} />
      <WorkspaceActivityRail
        activeView={view}
        projectType={project?.projectType}
        folderMode={isFolder}
        onSelectView={selectWorkspaceView}
        {...assistant}
        onOpenDeveloperAssistant={isAssisted ? () => void openDeveloperAssistant() : undefined}
        onOpenSettings={() => openSettings()}
        focusEntryRef={focusEntryRef}
      />
      <DeveloperAssistantPanel />
      <main>
        <WorkspaceCentre view={view} project={project} source={source} isDark={isDark} />
      </main>
    </div>
  );
}
