import { CalendarClock, Play, Plus, Trash2 } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { PreviewedWorkflowSchedule } from "../../../host/store/types.ts";
import { showError } from "../../store/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { formatDesktopDateTime } from "../../kit/dates/index.ts";
import { TwoLines } from "../../kit/lists/index.ts";
import { PanelHeader, Sheet, SheetBody } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import { ScheduleEditor } from "./schedule-editor.tsx";
import styles from "./schedules.module.css";

interface SchedulesProps {
  workflowId: string;
  entrypoints: NonNullable<WorkflowProjectStructure["entrypoints"]>;
}

export function Schedules({ workflowId, entrypoints }: SchedulesProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  const schedules = useSchedules(workflowId);
  const [isCreating, setIsCreating] = useState(false);

  async function remove({ id, name }: PreviewedWorkflowSchedule): Promise<void> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteConfirmTitle"),
      description: t("deleteConfirmDescription", { name }),
      confirmLabel: t("deleteAction"),
      tone: "danger",
    });
    if (!isConfirmed) return;
    await window.orvantaDesktop.deleteLocalWorkflowSchedule(workflowId, id).catch(showError);
  }

  return (
    <Sheet
      aria-labelledby="workflow-schedules-heading"
      aria-describedby="workflow-schedules-heading-description"
    >
      <PanelHeader
        headingId="workflow-schedules-heading"
        icon={<CalendarClock />}
        title={t("title")}
        description={t("desktopDescription")}
        actions={
          <Button variant="primary" onClick={() => setIsCreating(true)}>
            <Plus />
            {t("create")}
          </Button>
        }
      />
      {schedules.length === 0 ? (
        <EmptyState
          icon={<CalendarClock />}
          title={t("emptyTitle")}
          description={t("desktopEmptyDescription")}
        />
      ) : (
        <SheetBody>
          <ul className={styles.list}>
            {schedules.map((schedule) => {
              const { id, name, nextFireAt } = schedule;
              return (
                <li key={id} className={styles.schedule}>
                  <TwoLines title={name}>
                    {nextFireAt
                      ? `${t("nextRun")} ${formatDesktopDateTime(nextFireAt, { precision: "minute" })}`
                      : t("notScheduled")}
                  </TwoLines>
                  <DesktopIconButton
                    aria-label={t("runNowName", { name })}
                    title={t("runNow")}
                    onClick={() => {
                      const { orvantaDesktop } = window;
                      orvantaDesktop.runLocalWorkflowSchedule(workflowId, id).catch(showError);
                    }}
                  >
                    <Play />
                  </DesktopIconButton>
                  <DesktopIconButton
                    aria-label={t("deleteName", { name })}
                    title={t("delete")}
                    onClick={() => void remove(schedule)}
                  >
                    <Trash2 />
                  </DesktopIconButton>
                </li>
              );
            })}
          </ul>
        </SheetBody>
      )}
      {isCreating && (
        <ScheduleEditor
          workflowId={workflowId}
          entrypoints={entrypoints}
          onClose={() => setIsCreating(false)}
        />
      )}
    </Sheet>
  );
}

/** The schedules as the host has them, read again whenever it tells of a change. */
function useSchedules(workflowId: string): PreviewedWorkflowSchedule[] {
  const [schedules, setSchedules] = useState<PreviewedWorkflowSchedule[]>([]);
  useEffect(() => {
    const { orvantaDesktop } = window;
    const load = () =>
      orvantaDesktop.listLocalWorkflowSchedules(workflowId).then(setSchedules, showError);
    void load();
    return orvantaDesktop.onLocalWorkflowSchedulesChanged((changed) => {
      if (changed.workflowId === workflowId) void load();
    });
  }, [workflowId]);
  return schedules;
}
