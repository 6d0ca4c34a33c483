/*
 * Connects the knowledge view to the data of a project, or shows an empty state when there is no
 * data source. A KnowledgeBase is made once for each mounted identity and connected anew whenever
 * the data record changes. It reads again when the window gets the focus, and reloads through
 * useServerReturn after the list has failed. The image resolver is tied to the same record and
 * closed with it.
 */
import { BookOpenText } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { EmptyState } from "../../../kit/states/index.ts";
import { useServerReturn } from "../../../store/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";
import { useProjectDataSource, type ProjectDataSource } from "../sources/index.ts";
import { createProjectKnowledgeRepository, KnowledgeBase } from "./base/index.ts";
import { KnowledgeImages } from "./images/index.ts";
import { KnowledgeWorkspace } from "./knowledge-workspace.tsx";

export function ProjectKnowledgeWorkspace(props: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const data = useProjectDataSource(props);
  // A new identity mounts a new component with a new base, so drafts do not pass from one source
  // to another. If only the generation or the project id changes, the key stays and the base lives
  // on.
  if (data) return <ProjectKnowledge key={data.identity} data={data} />;
  return (
    <EmptyState
      aria-label={t("projectKnowledgeAriaLabel")}
      icon={<BookOpenText />}
      title={t("knowledgeUnavailableTitle")}
      description={t("selectAvailableDataSource")}
    />
  );
}

/** Keeps what was typed for as long as the same documents are meant, however they are reached. */
function ProjectKnowledge({ data }: { data: ProjectDataSource }) {
  const [base] = useState(() => new KnowledgeBase());
  // The cleanup runs before the next connect, so work for the old data is cancelled first.
  useEffect(() => {
    void base.connect(createProjectKnowledgeRepository(data));
    return () => base.cancel();
  }, [base, data]);
  useEffect(() => {
    const readAgain = () => void base.readAgain();
    window.addEventListener("focus", readAgain);
    return () => window.removeEventListener("focus", readAgain);
  }, [base]);
  const hasFailed = useStore(base.store, ({ listError }) => listError !== undefined);
  useServerReturn(hasFailed, () => void base.reload());
  const images = useMemo(() => new KnowledgeImages(data), [data]);
  // Closes the old images when new data replaces them, and the last ones on unmount.
  useEffect(() => () => images.close(), [images]);
  return (
    <KnowledgeWorkspace
      base={base}
      isLocal={data.source === "local"}
      resolveImageSrc={images.resolve}
    />
  );
}
