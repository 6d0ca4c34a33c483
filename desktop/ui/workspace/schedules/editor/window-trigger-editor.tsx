/*
 * Edits a trigger made of weekdays, time windows and an interval in minutes. It has no state of
 * its own: each control builds a changed copy of the trigger and passes it to onChange, and the
 * new values show once the parent hands them back. The buttons keep at least one weekday and one
 * window, and stop adding windows at the shared maximum.
 */
import {
  WORKFLOW_SCHEDULE_MAX_INTERVAL_MINUTES,
  WORKFLOW_SCHEDULE_MAX_WINDOWS,
  type WorkflowScheduleWindow,
  type WorkflowScheduleWindowTrigger,
} from "@orvanta/shared/schedules";
import { Plus, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  Button,
  DesktopIconButton,
  Field,
  Input,
  NumberInput,
} from "../../../kit/controls/index.ts";
import { formatWeekday, WEEKDAYS } from "../schedule-texts.ts";
import { DEFAULT_WINDOW } from "./schedule-draft.ts";
import styles from "./editor.module.css";

interface WindowTriggerEditorProps {
  trigger: WorkflowScheduleWindowTrigger;
  /**
   * Goes to the fieldset, which disables the native form controls inside it, so the single
   * controls check only their own limits.
   */
  disabled?: boolean;
  onChange(trigger: WorkflowScheduleWindowTrigger): void;
}

/** On which days, between which hours and how often. Whether that makes sense, the preview says. */
export function WindowTriggerEditor({ trigger, disabled, onChange }: WindowTriggerEditorProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // Adding a window puts the shared DEFAULT_WINDOW object itself into the list. That works because
  // changes to a window are made on a copy and never on the object in the list.
  const { weekdays, windows, intervalMinutes } = trigger;

  // Removes a chosen day or adds a missing one in numeric order: with [1, 3], toggling 2 gives [1,
  // 2, 3], and toggling 3 gives [1]. The sort runs on a fresh array, as sorting in place would
  // alter the trigger from the props.
  function toggle(day: number): void {
    const next = weekdays.includes(day)
      ? weekdays.filter((other) => other !== day)
      : [...weekdays, day].sort((left, right) => left - right);
    onChange({ ...trigger, weekdays: next });
  }

  // Replaces one window and leaves the others as they are; a change of only the end keeps the
  // start. The place must be an existing index, since with() throws a RangeError otherwise.
  const changeWindow = (place: number, changed: Partial<WorkflowScheduleWindow>) =>
    onChange({ ...trigger, windows: windows.with(place, { ...windows[place]!, ...changed }) });

  return (
    <fieldset className={styles.windows} disabled={disabled}>
      <legend>{t("windowLegend")}</legend>
      <div role="group" aria-label={t("runWeekdays")} className={styles.weekdays}>
        {WEEKDAYS.map((name, place) => {
          // Weekdays count from 1 but places from 0, so the first button stands for day 1. The
          // button of the last chosen day is disabled, which keeps the list from becoming empty.
          const isChosen = weekdays.includes(place + 1);
          return (
            <Button
              key={name}
              size="sm"
              variant={isChosen ? "soft" : "default"}
              aria-pressed={isChosen}
              disabled={isChosen && weekdays.length === 1}
              onClick={() => toggle(place + 1)}
            >
              {formatWeekday(place + 1)}
            </Button>
          );
        })}
      </div>
      {windows.map(({ start, end }, place) => (
        <div key={place} className={styles.window}>
          <Input
            type="time"
            aria-label={t("windowStart", { index: place + 1 })}
            value={start}
            onChange={(event) => changeWindow(place, { start: event.target.value })}
          />
          {t("rangeTo")}
          <Input
            type="time"
            aria-label={t("windowEnd", { index: place + 1 })}
            value={end}
            onChange={(event) => changeWindow(place, { end: event.target.value })}
          />
          <DesktopIconButton
            // Another button once one is gone: a double click doesn't take the next one along.
            key={windows.length}
            title={t("windowDelete", { index: place + 1 })}
            disabled={windows.length === 1}
            onClick={() =>
              onChange({ ...trigger, windows: windows.filter((_, other) => other !== place) })
            }
          >
            <Trash2 />
          </DesktopIconButton>
        </div>
      ))}
      <Button
        size="sm"
        disabled={windows.length >= WORKFLOW_SCHEDULE_MAX_WINDOWS}
        onClick={() => onChange({ ...trigger, windows: [...windows, DEFAULT_WINDOW] })}
      >
        <Plus />
        {t("addWindow")}
      </Button>
      <Field label={t("intervalMinutes")}>
        <NumberInput
          min={1}
          max={WORKFLOW_SCHEDULE_MAX_INTERVAL_MINUTES}
          value={String(intervalMinutes)}
          onValueChange={(text) => onChange({ ...trigger, intervalMinutes: Number(text) })}
        />
      </Field>
    </fieldset>
  );
}
