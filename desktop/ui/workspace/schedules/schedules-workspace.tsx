import { CalendarClock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Sheet } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { Schedules } from "./schedules.tsx";

/** When the open project runs by itself. The schedules of this machine say nothing of a server's runs. */
export function WorkflowSchedulesWorkspace({ project, source }: WorkspaceRoomProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  if (project?.projectType === "workflow" && source === "local") {
    return <Schedules key={project.id} workflowId={project.id} />;
  }
  return (
    <Sheet>
      {source === "server" ? (
        <EmptyState icon={<CalendarClock />} title={t("unavailableTitle")} />
      ) : (
        <EmptyState
          icon={<CalendarClock />}
          title={t("unsupportedTitle")}
          description={t("unsupportedDescription")}
        />
      )}
    </Sheet>
  );
}
