import { formatDateTime } from "@orvanta/shared/i18n/page";
import { Play, Plus, Trash2 } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { PreviewedWorkflowSchedule } from "../../../host/store/types.ts";
import { showError } from "../../store/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Button } from "../../kit/widgets/index.ts";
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
    <section className={styles.section} aria-label={t("title")}>
      <header className={styles.header}>
        <h2 className={styles.title}>{t("title")}</h2>
        <Button
          variant="quiet"
          aria-label={t("create")}
          title={t("create")}
          onClick={() => setIsCreating(true)}
        >
          <Plus aria-hidden />
        </Button>
      </header>
      <ul className={styles.list}>
        {schedules.map((schedule) => {
          const { id, name, nextFireAt } = schedule;
          return (
            <li key={id} className={styles.schedule}>
              <span className={styles.text}>
                {name}
                <small>
                  {nextFireAt ? formatDateTime(nextFireAt).slice(0, -3) : t("notScheduled")}
                </small>
              </span>
              <Button
                variant="quiet"
                aria-label={t("runNowName", { name })}
                title={t("runNow")}
                onClick={() => {
                  window.orvantaDesktop.runLocalWorkflowSchedule(workflowId, id).catch(showError);
                }}
              >
                <Play aria-hidden />
              </Button>
              <Button
                variant="quiet"
                aria-label={t("deleteName", { name })}
                title={t("delete")}
                onClick={() => void remove(schedule)}
              >
                <Trash2 aria-hidden />
              </Button>
            </li>
          );
        })}
      </ul>
      {isCreating && (
        <ScheduleEditor
          workflowId={workflowId}
          entrypoints={entrypoints}
          onClose={() => setIsCreating(false)}
        />
      )}
    </section>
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
