import { Database } from "lucide-react";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { EmptyState } from "../../../kit/states/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";
import { useProjectDataSource, type ProjectDataSource } from "../sources/index.ts";
import { KVBrowser } from "./kv-browser.tsx";
import { createProjectKVRepository } from "./kv-repository.ts";

export function ProjectKVWorkspace(props: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const data = useProjectDataSource(props);
  if (data) return <ProjectKVData key={data.identity} {...data} />;
  return (
    <EmptyState
      aria-label={t("projectKVAriaLabel")}
      icon={<Database />}
      title={t("kvUnavailableTitle")}
      description={t("selectAvailableDataSource")}
    />
  );
}

function ProjectKVData({ source, projectId, generation }: ProjectDataSource) {
  // A new one is asked from the first page on.
  const repository = useMemo(
    () => createProjectKVRepository({ source, projectId }),
    [source, projectId, generation],
  );
  return <KVBrowser repository={repository} isLocal={source === "local"} />;
}
