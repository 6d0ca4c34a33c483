import { CalendarClock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Sheet } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { Schedules } from "./schedules.tsx";

/** When the open project runs by itself. The schedules of this machine say nothing of a server's runs. */
export function WorkflowSchedulesWorkspace({ project, source }: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const entrypoints = useDesktopStore((state) => state.structure?.structure.entrypoints);
  if (source === "server") {
    return (
      <Sheet>
        <EmptyState icon={<CalendarClock />} title={t("readOnlyPreview")} />
      </Sheet>
    );
  }
  return project && <Schedules workflowId={project.id} entrypoints={entrypoints ?? []} />;
}
