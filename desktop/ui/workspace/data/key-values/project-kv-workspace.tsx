/*
 * Shows the key-value browser for the project's data source, or an empty state as long as there is
 * none.
 */
import { Database } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EmptyState } from "../../../kit/states/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";
import { useProjectDataSource } from "../sources/index.ts";
import { KVBrowser } from "./kv-browser.tsx";

export function ProjectKVWorkspace(props: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const data = useProjectDataSource(props);
  // The identity as key remounts the browser for another source, so its component state starts
  // afresh.
  if (data) return <KVBrowser key={data.identity} data={data} />;
  return (
    <EmptyState
      aria-label={t("projectKVAriaLabel")}
      icon={<Database />}
      title={t("kvUnavailableTitle")}
      description={t("selectAvailableDataSource")}
    />
  );
}
