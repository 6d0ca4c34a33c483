/*
 * Fills the general dialog for new projects with the texts and the request for a copy. The dialog
 * hands back the chosen name and parent folder, and these go to the store's cloneProject together
 * with the id of the source. Source and target are both local here. While that runs, the store's
 * current project action decides which busy text is shown.
 */
import { CopyPlus } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { cloneProject, useDesktopStore } from "../../store/index.ts";
import { CreateProjectDialog } from "../create-dialog/index.ts";

interface CloneProjectDialogProps {
  project: ProjectSummary;
  onClose(): void;
  /**
   * Gets the id of the copy, not that of the project it was made from.
   */
  onCreated(projectId: string): void;
}

/** Copies a project of this machine into a folder of its own. */
export function CloneProjectDialog({ project, onClose, onCreated }: CloneProjectDialogProps) {
  const { t } = useTranslation("desktop");
  const { id, name } = project;
  // The copy is there by then, and gets its side on the server.
  const isBinding = useDesktopStore(({ projectAction }) => projectAction?.action === "bind-server");
  return (
    <CreateProjectDialog
      icon={<CopyPlus />}
      title={t("cloneProject")}
      description={t("cloneProjectDescription", { name })}
      initialName={t("projectCopyName", { name })}
      namePlaceholder={t("projectCopyPlaceholder")}
      submitLabel={t("cloneProject")}
      busyLabel={t(isBinding ? "creatingCloudApp" : "cloningProject")}
      cloudFailedTitle={t("localProjectClonedCloudFailed")}
      create={(displayName, parentDirectoryPath) =>
        cloneProject({
          sourceKind: "local",
          sourceProjectId: id,
          displayName,
          target: { kind: "local", parentDirectoryPath },
        })
      }
      onClose={onClose}
      onCreated={onCreated}
    />
  );
}
