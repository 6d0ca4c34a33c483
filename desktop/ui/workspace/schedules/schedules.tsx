/*
 * Lays out the schedule page of one project and coordinates what can be done on it. The list, the
 * latest fires and the messages come from `useSchedules`, while changes go through the repository
 * for the project's source. Actions on cards and saves from the dialog share one exclusive worker,
 * whose `busyKey` disables the controls meanwhile. After a change the list is read again and not
 * patched in place. One state value says which dialog is open, so two can't be open together.
 */
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkflowSchedulePreset } from "@orvanta/shared/schedules";
import { CalendarClock, Plus, RefreshCw } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { WorkflowScheduleRecord } from "../../../host/store/types.ts";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { focusWithoutScrolling, useExclusiveWork } from "../../kit/focus/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Column, PanelHeader, PanelSection, Sheet, SheetBody } from "../../kit/sheets/index.ts";
import { Alert, EmptyState, LoadingState } from "../../kit/states/index.ts";
import type { ProjectSource, ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { ScheduleEditorDialog } from "./editor/index.ts";
import { PresetCard } from "./preset-card.tsx";
import { changeSchedule, createScheduleMaker, type SaveSchedule } from "./save-schedule.ts";
import { ScheduleCard } from "./schedule-card.tsx";
import { ScheduleHistoryDialog } from "./schedule-history-dialog.tsx";
import {
  createScheduleRepository,
  listScheduleTargets,
  toScheduleInput,
} from "./schedule-repository.ts";
import styles from "./schedules.module.css";
import { useSchedules } from "./use-schedules.ts";

/** What the open dialog is about. */
type Opened =
  | { dialog: "create"; preset?: WorkflowSchedulePreset; make: SaveSchedule }
  | { dialog: "edit" | "history"; schedule: WorkflowScheduleRecord };

/**
 * The workspace keys this component by source, server and project id, so an open dialog is not
 * carried over to another project.
 */
interface SchedulesProps {
  project: ProjectSummary;
  source: ProjectSource;
}

export function Schedules({ project, source }: SchedulesProps) {
  const { id: workflowId } = project;
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // The structure may be absent. Then there are no presets, and the order of the targets rests on
  // the project's latest version alone.
  const structure = useDesktopStore((state) => state.structure);
  const presets = structure?.structure.schedulePresets;
  // An empty list means that nothing can be scheduled: the buttons for a new schedule and the
  // presets are disabled, and a warning is shown once loading is over.
  const targets = listScheduleTargets(project, source, structure);
  // Keeps one repository object as long as the project and source stay the same. Otherwise each
  // render would hand a new one to the hook and to the dialogs.
  const repository = useMemo(
    () => createScheduleRepository(workflowId, source),
    [workflowId, source],
  );
  const { schedules, latestFires, isRefreshing, error, warning, refresh, showError } = useSchedules(
    workflowId,
    source,
    repository,
  );
  // Undefined means that no dialog is open. For "edit" and "history" it holds the record as it was
  // when the dialog opened, and a later refresh of the list does not replace it.
  const [opened, setOpened] = useState<Opened>();
  // `busyKey` names the work in progress, such as a schedule's id followed by ":delete", or "save"
  // for the dialog. It is undefined when nothing runs.
  const { busyKey, work } = useExclusiveWork();
  // Points to the button in the header, which stays when a card disappears and can therefore take
  // over the focus.
  const create = useRef<HTMLButtonElement>(null);

  /** Answers whether it was done; the page shows why not. */
  const changeFromCard = (key: string, mutate: () => Promise<unknown>) =>
    work(key, async () => {
      // Clears the message of an earlier attempt, so that it is not read as the result of this
      // one.
      showError(undefined);
      try {
        await mutate();
        // Awaited before answering, so a deleted card has left the list by the time `remove` moves
        // the focus.
        await refresh();
        return true;
      } catch (failure) {
        // The failure ends here: callers get `false` and not an exception, which lets the cards
        // start an action without catching anything.
        showError(translateOrvantaError(failure, i18n.t("schedule.operationFailed")));
        return false;
      }
    });

  async function remove({ id, name }: WorkflowScheduleRecord): Promise<void> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteConfirmTitle"),
      description: t("deleteConfirmDescription", { name }),
      confirmLabel: t("deleteAction"),
      cancelLabel: t("cancel"),
      tone: "danger",
    });
    // The question is asked before the exclusive work starts, so the page is not marked busy while
    // the user decides.
    if (!isConfirmed) return;
    const isGone = await changeFromCard(`${id}:delete`, () => repository.delete(id));
    // The button that had the focus is gone as well.
    if (isGone) focusWithoutScrolling(create.current);
  }

  const openNew = (preset?: WorkflowSchedulePreset) =>
    setOpened({ dialog: "create", preset, make: createScheduleMaker(repository) });

  /** Fails with what the dialog shows. */
  async function saveFromDialog(save: () => Promise<void>): Promise<void> {
    // Closing comes after the awaited save. If that throws, the dialog stays open with the user's
    // entries and receives the error, while the list is refreshed in either case.
    try {
      await work("save", save);
      setOpened(undefined);
    } finally {
      // A server may have done also what nobody has waited for.
      void refresh();
    }
  }

  // An empty list counts as loaded. When the first read fails, there is no list but an error, and
  // neither the loading nor the empty state is shown.
  const isLoading = !schedules && !error;
  const hasTarget = targets.length > 0;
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
          <>
            <DesktopIconButton
              title={isRefreshing ? t("refreshing") : t("refresh")}
              disabled={busyKey !== undefined}
              isBusy={isRefreshing}
              onClick={() => void refresh()}
            >
              {!isRefreshing && <RefreshCw />}
            </DesktopIconButton>
            <Button
              ref={create}
              variant="primary"
              disabled={isLoading || !hasTarget || busyKey !== undefined}
              onClick={() => openNew()}
            >
              <Plus />
              {t("create")}
            </Button>
          </>
        }
      />
      <SheetBody>
        <Column>
          {error && <Alert message={error} />}
          {warning && <Alert tone="warning" message={warning} />}
          {!hasTarget && !isLoading && (
            <Alert tone="warning" message={t("noOnlineVersionDescription")} />
          )}
          {presets && presets.length > 0 && (
            <PanelSection title={t("presetsTitle")} description={t("desktopPresetsDescription")}>
              <div className={styles.presets}>
                {presets.map((preset) => (
                  <PresetCard
                    key={preset.id}
                    preset={preset}
                    isDisabled={!hasTarget || busyKey !== undefined}
                    onUse={() => openNew(preset)}
                  />
                ))}
              </div>
            </PanelSection>
          )}
          {isLoading && <LoadingState title={t("loading")} />}
          {schedules?.length === 0 && !error && (
            <EmptyState
              icon={<CalendarClock />}
              title={t("emptyTitle")}
              description={t("desktopEmptyDescription")}
              actions={
                hasTarget && (
                  <Button disabled={busyKey !== undefined} onClick={() => openNew()}>
                    <Plus />
                    {t("create")}
                  </Button>
                )
              }
            />
          )}
          {schedules && schedules.length > 0 && (
            <ul aria-label={t("listAria")} className={styles.schedules}>
              {schedules.map((schedule) => {
                // The switch sends the schedule's whole input with `enabled` reversed, because an
                // update takes a full input. It goes through `changeSchedule` together with the
                // record shown, as an edit does, and not straight to the repository.
                const { id, enabled } = schedule;
                // Each card gets the same `busyKey`, whichever schedule the work belongs to. The
                // latest fire is looked up by id and can be missing for a schedule that has not
                // fired.
                return (
                  <ScheduleCard
                    key={id}
                    schedule={schedule}
                    source={source}
                    latestFire={latestFires[id]}
                    busyKey={busyKey}
                    onToggle={() =>
                      void changeFromCard(`${id}:toggle`, () =>
                        changeSchedule(repository, schedule, {
                          input: { ...toScheduleInput(schedule), enabled: !enabled },
                        }),
                      )
                    }
                    onRun={() => void changeFromCard(`${id}:run`, () => repository.runNow(id))}
                    onOpenHistory={() => setOpened({ dialog: "history", schedule })}
                    onEdit={() => setOpened({ dialog: "edit", schedule })}
                    onDelete={() => void remove(schedule)}
                  />
                );
              })}
            </ul>
          )}
        </Column>
      </SheetBody>
      {opened?.dialog === "history" && (
        <ScheduleHistoryDialog
          schedule={opened.schedule}
          repository={repository}
          onClose={() => setOpened(undefined)}
        />
      )}
      {(opened?.dialog === "create" || opened?.dialog === "edit") && (
        <ScheduleEditorDialog
          projectId={workflowId}
          source={source}
          targets={targets}
          schedule={opened.dialog === "edit" ? opened.schedule : undefined}
          preset={opened.dialog === "create" ? opened.preset : undefined}
          isBusy={busyKey !== undefined}
          onSave={(edit) =>
            saveFromDialog(() =>
              opened.dialog === "create"
                ? opened.make(edit)
                : changeSchedule(repository, opened.schedule, edit),
            )
          }
          onClose={() => setOpened(undefined)}
        />
      )}
    </Sheet>
  );
}
