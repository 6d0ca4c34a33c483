/*
 * Shows the schedules of a workflow project, and an explanation for a project of another type or
 * for none.
 */
import { CalendarClock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Sheet } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import { Schedules } from "./schedules.tsx";

/** When the open project runs by itself. It begins anew with every other project, side or server. */
export function WorkflowSchedulesWorkspace({ project, source }: WorkspaceRoomProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  const serverUrl = useDesktopStore((state) => state.connection.serverUrl);
  if (project?.projectType === "workflow") {
    // The server's address is part of the key for server projects alone, so a change of connection
    // does not remount a local project's page and lose its open dialog. React discards the state
    // of `Schedules` whenever the key differs.
    const place = source === "local" ? "" : serverUrl;
    const identity = [source, place, project.id].join(" ");
    return <Schedules key={identity} project={project} source={source} />;
  }
  return (
    <Sheet>
      <EmptyState
        icon={<CalendarClock />}
        title={t("unsupportedTitle")}
        description={t("unsupportedDescription")}
      />
    </Sheet>
  );
}
