/*
 * Turns a project summary into the props of a Card: its texts, icon, facts, badges and menu.
 * ProjectCard passes its own props on whole to ProjectActions, so the callbacks for dialogs and
 * login travel through it untouched. As the card is memoized, whoever shows it must hand in the
 * same functions and the same project object from one draw to the next, or the memo saves nothing.
 */
import { i18n, translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { getWorkflowProjectTypeDefinition } from "@orvanta/shared/project-types";
import { Cloud } from "lucide-react";
import { memo } from "react";
import { Badge } from "../../kit/states/index.ts";
import {
  getProjectCard,
  listProjectDeclarationLabels,
  listProjectPlatformLabels,
  type ProjectSource,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { PROJECT_CARD_GLYPHS, ProjectAppCardIcon } from "../../projects/project-card/index.ts";
import { formatEditedTime, getProjectSourceLabel } from "./card-texts.ts";
import { Card } from "./card.tsx";
import { ProjectActions, type ProjectActionsProps } from "./project-actions.tsx";

interface ProjectCardProps extends ProjectActionsProps {
  /** In the user's language. */
  name: string;
  /**
   * A flag for this card alone, worked out by the list from its one opening key. When that key
   * changes, just the cards whose flag flips are drawn anew; with the key itself as a prop, all of
   * them would be.
   */
  isOpening: boolean;
  /**
   * Takes the id and the source as arguments, so that one function can serve the whole list. A
   * closure made for each card would be new at every draw and defeat the memo.
   */
  onOpen: (projectId: string, source: ProjectSource) => void;
}

/**
 * It is drawn anew only when its own project changes. There may be hundreds in sight: whoever shows them
 * draws them anew in another language, so that not each of them has to listen for it.
 */
export const ProjectCard = memo(function ProjectCard(props: ProjectCardProps) {
  const { project, name, isOpening, onOpen } = props;
  const { local, updatedAt, invalid } = project;
  return (
    <Card
      label={translateDesktop("openProjectWithName", { name })}
      // Tells projects of one name apart.
      title={local ? `${name}\n${local.folderPath}` : name}
      icon={<ProjectAppCardIcon appCard={getProjectCard(project)} projectName={name} />}
      name={name}
      edited={formatEditedTime(updatedAt)}
      issue={invalid?.message && translateOrvantaError(invalid)}
      facts={<ProjectFacts project={project} />}
      badges={<ProjectBadges project={project} />}
      isOpening={isOpening}
      onOpen={() => onOpen(project.id, local ? "local" : "server")}
      menu={{
        title: translateDesktop("projectActions"),
        buttonLabel: translateDesktop("openProjectActionsMenuWithName", { name: project.name }),
        label: translateDesktop("projectActionsWithName", { name: project.name }),
        height: 252,
        items: <ProjectActions {...props} />,
      }}
    />
  );
});

function ProjectFacts({ project }: { project: ProjectSummary }) {
  // defaultIcon is a key into PROJECT_CARD_GLYPHS. An icon without an entry there would leave
  // TypeIcon undefined, and React throws on drawing such an element.
  const { defaultIcon, labelKey } = getWorkflowProjectTypeDefinition(project.projectType);
  const TypeIcon = PROJECT_CARD_GLYPHS[defaultIcon];
  // Declarations and platforms end up in one list with their ids as React keys, so an id must not
  // occur in both. A label without a labelKey shows its id as it is.
  const labels = [...listProjectDeclarationLabels(project), ...listProjectPlatformLabels(project)];
  // Without a label the whole entry goes, its cloud icon included.
  const sourceLabel = getProjectSourceLabel(project);
  return (
    <>
      <span>
        <TypeIcon />
        {i18n.t(labelKey)}
      </span>
      {labels.map((label) => (
        <span key={label.id}>{label.labelKey ? translateDesktop(label.labelKey) : label.id}</span>
      ))}
      {sourceLabel && (
        <span>
          <Cloud />
          {sourceLabel}
        </span>
      )}
      {/* The tooltip shows it. */}
      {project.local && <span data-unseen>{project.local.folderPath}</span>}
    </>
  );
}

/** What wants a look before the project is used. */
function ProjectBadges({ project: { local, invalid, draftBuild } }: { project: ProjectSummary }) {
  // The conditions don't exclude each other: a project with local changes whose draft build failed
  // shows both "buildFailed" and "localModified". The badge for an invalid configuration asks for
  // a message, the same test by which the card gets its issue text. Without a local side, the
  // first and the last badge can't appear.
  return (
    <>
      {local?.requiresLogin && <Badge>{translateDesktop("needsLogin")}</Badge>}
      {invalid?.message && (
        <Badge variant="error">{translateDesktop("invalidConfiguration")}</Badge>
      )}
      {draftBuild?.status === "failed" && (
        <Badge variant="error">{translateDesktop("buildFailed")}</Badge>
      )}
      {local?.dirty && <Badge variant="warning">{translateDesktop("localModified")}</Badge>}
    </>
  );
}
