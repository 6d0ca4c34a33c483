import type { ProjectSource, ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { ServerProjectLocalizeDialog } from "../localize/index.ts";
import { CloneProjectDialog } from "./clone-project-dialog.tsx";
import { DeleteProjectDialog } from "./delete-project-dialog.tsx";
import { EditProjectInfoDialog } from "./edit-project-info-dialog.tsx";

export interface ProjectDialogRequest {
  action: "clone" | "edit" | "delete" | "download" | "copy";
  project: ProjectSummary;
}

export interface ProjectActionDialogProps {
  request: ProjectDialogRequest;
  onClose(): void;
  /** For a project that the dialog has made. */
  onOpenProject(projectId: string, source: ProjectSource): void;
}

/** What the user has asked to do with a project. */
export function ProjectActionDialog({ request, onClose, onOpenProject }: ProjectActionDialogProps) {
  const project = useCurrentProject(request.project);
  const openLocalProject = (projectId: string) => onOpenProject(projectId, "local");
  // The new one, unless the user stays with what is not saved yet.
  const openSelectedProject = () => {
    const { selectedWorkflow, selectedProjectSource } = useDesktopStore.getState();
    if (selectedWorkflow) onOpenProject(selectedWorkflow, selectedProjectSource);
  };
  switch (request.action) {
    case "clone":
      return (
        <CloneProjectDialog project={project} onClose={onClose} onCreated={openLocalProject} />
      );
    case "delete":
      return <DeleteProjectDialog project={project} onClose={onClose} />;
    case "edit":
      return <EditProjectInfoDialog project={project} onClose={onClose} />;
    default:
      return (
        <ServerProjectLocalizeDialog
          project={project}
          mode={request.action}
          onClose={onClose}
          onSuccess={openSelectedProject}
        />
      );
  }
}

/** The project as it is now: when it gets its side on the server, it takes another id. */
function useCurrentProject(project: ProjectSummary): ProjectSummary {
  const folderPath = project.local?.folderPath;
  const current = useDesktopStore(({ workflows }) =>
    folderPath ? workflows.find(({ local }) => local?.folderPath === folderPath) : undefined,
  );
  return current ?? project;
}
