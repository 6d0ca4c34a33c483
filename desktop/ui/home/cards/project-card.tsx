import { getCurrentLocale } from "@orvanta/shared/i18n";
import { normalizeProjectCardMetadata } from "@orvanta/shared/project-card";
import { getWorkflowProjectTypeDefinition } from "@orvanta/shared/project-types";
import { Cloud, FolderOpen, Trash2 } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { MenuButton, MenuItem } from "../../kit/overlays/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Badge } from "../../kit/states/index.ts";
import {
  getProjectDisplayName,
  type ProjectSource,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { PROJECT_CARD_GLYPHS, ProjectAppCardIcon } from "../../projects/project-card/index.ts";
import { deleteProject, showError } from "../../store/index.ts";
import { formatEditedTime, getProjectSourceLabel } from "./card-texts.ts";
import { Card } from "./card.tsx";

interface ProjectCardProps {
  project: ProjectSummary;
  /** Which side of it is opened. */
  source: ProjectSource;
  isOpening: boolean;
  onOpen: (projectId: string, source: ProjectSource) => void;
}

/** There may be hundreds of them: each is drawn anew only when its own project changes. */
export const ProjectCard = memo(function ProjectCard(props: ProjectCardProps) {
  const { project, source, isOpening, onOpen } = props;
  const { t } = useTranslation("desktop");
  const { t: tc } = useTranslation("common");
  const { local, server, projectType, updatedAt } = project;
  const name = getProjectDisplayName(project, getCurrentLocale());
  const appCard = normalizeProjectCardMetadata(local?.appCard ?? server?.projectCard, projectType);
  const { defaultIcon, labelKey } = getWorkflowProjectTypeDefinition(projectType);
  const TypeIcon = PROJECT_CARD_GLYPHS[defaultIcon];
  const sourceLabel = getProjectSourceLabel(project);
  return (
    <Card
      label={t("openProjectWithName", { name })}
      title={name}
      icon={<ProjectAppCardIcon appCard={appCard} projectName={name} />}
      name={name}
      edited={formatEditedTime(updatedAt)}
      facts={
        <>
          <span>
            <TypeIcon />
            {tc(labelKey as "projectTypeWorkflow")}
          </span>
          {sourceLabel && (
            <span>
              <Cloud />
              {sourceLabel}
            </span>
          )}
        </>
      }
      badges={<ProjectBadges project={project} />}
      isOpening={isOpening}
      onOpen={() => onOpen(project.id, source)}
      menu={local && <ProjectMenu project={project} />}
    />
  );
});

/** What wants a look before the project is used. */
function ProjectBadges({ project: { local, invalid, draftBuild } }: { project: ProjectSummary }) {
  const { t } = useTranslation("desktop");
  return (
    <>
      {local?.requiresLogin && <Badge>{t("needsLogin")}</Badge>}
      {invalid?.message && (
        <Badge variant="error" title={invalid.message}>
          {t("invalidConfiguration")}
        </Badge>
      )}
      {draftBuild?.status === "failed" && <Badge variant="error">{t("buildFailed")}</Badge>}
      {local?.dirty && <Badge variant="warning">{t("localModified")}</Badge>}
    </>
  );
}

function ProjectMenu({ project: { id, name, local } }: { project: ProjectSummary }) {
  const { t } = useTranslation("desktop");

  async function remove(): Promise<void> {
    const isConfirmed = await requestDesktopConfirm({
      title: `${t("removeLocalProject")}: ${name}`,
      description: t("localDeleteDoesNotDeleteDisk"),
      confirmLabel: t("removeFromList"),
      tone: "danger",
    });
    if (isConfirmed) await deleteProject({ sourceKind: "local", projectId: id });
  }

  return (
    <MenuButton
      size="sm"
      title={t("projectActions")}
      aria-label={t("openProjectActionsMenuWithName", { name })}
    >
      <MenuItem
        icon={<FolderOpen />}
        onSelect={() => void window.orvantaDesktop.openLocalProjectFolder(id).catch(showError)}
      >
        {t("showFolderInFileManager")}
      </MenuItem>
      {local?.capabilities.remove && (
        <MenuItem icon={<Trash2 />} tone="danger" onSelect={() => void remove()}>
          {t("removeFromList")}
        </MenuItem>
      )}
    </MenuButton>
  );
}
