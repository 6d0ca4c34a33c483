import { BookOpenText } from "lucide-react";
import { useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { EmptyState } from "../../../kit/states/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";
import { useProjectDataSource, type ProjectDataSource } from "../sources/index.ts";
import { createProjectKnowledgeRepository, KnowledgeBase } from "./base/index.ts";
import { KnowledgeImages } from "./images/index.ts";
import { KnowledgeWorkspace } from "./knowledge-workspace.tsx";

export function ProjectKnowledgeWorkspace(props: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const data = useProjectDataSource(props);
  if (data) {
    return <ProjectKnowledge key={data.identity} {...data} onDirtyChange={props.onDirtyChange} />;
  }
  return (
    <EmptyState
      aria-label={t("projectKnowledgeAriaLabel")}
      icon={<BookOpenText />}
      title={t("knowledgeUnavailableTitle")}
      description={t("selectAvailableDataSource")}
    />
  );
}

type ProjectKnowledgeProps = ProjectDataSource & Pick<WorkspaceRoomProps, "onDirtyChange">;

function ProjectKnowledge(props: ProjectKnowledgeProps) {
  const { source, projectId, generation, onDirtyChange } = props;
  const base = useMemo(
    () => new KnowledgeBase(createProjectKnowledgeRepository({ source, projectId })),
    [source, projectId],
  );
  const images = useMemo(
    () => new KnowledgeImages({ source, projectId }),
    [source, projectId, generation],
  );
  useEffect(() => () => images.close(), [images]);
  // A new sign-in of the same user shows the same documents, and keeps what was typed.
  useEffect(() => {
    void base.reload();
    return () => base.cancel();
  }, [base, generation]);
  return (
    <KnowledgeWorkspace
      base={base}
      isLocal={source === "local"}
      resolveImageSrc={images.resolve}
      onDirtyChange={onDirtyChange}
    />
  );
}
