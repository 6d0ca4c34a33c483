/*
 * Shows the controls for a schedule's trigger together with a preview of the times it leads to.
 * The trigger's kind decides whether a cron text field or the window editor appears, and both hand
 * a complete new trigger to the same callback. No draft is kept here: the parent passes trigger
 * and preview back in after a change.
 */
import type { WorkflowScheduleInput, WorkflowScheduleTrigger } from "@orvanta/shared/schedules";
import { Clock } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Field, Input, useToldError } from "../../../kit/controls/index.ts";
import { PanelSection } from "../../../kit/sheets/index.ts";
import { formatScheduleDate } from "../schedule-texts.ts";
import styles from "./editor.module.css";
import type { SchedulePreview } from "./schedule-draft.ts";
import { WindowTriggerEditor } from "./window-trigger-editor.tsx";

interface TimingProps extends Pick<WorkflowScheduleInput, "trigger" | "timezone"> {
  /**
   * Its items serve as list keys, so the times in it have to differ from each other.
   */
  preview: SchedulePreview;
  disabled: boolean;
  onChange(trigger: WorkflowScheduleTrigger): void;
}

/** When it runs, and beside it what that comes to. */
export function Timing({ trigger, timezone, preview, disabled, onChange }: TimingProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // This result, not preview.error itself, chooses between alert and list. As long as the hook
  // returns nothing, whatever preview.items holds is listed.
  const error = useToldError(preview.error, trigger);
  return (
    <div className={styles.fields}>
      {trigger.kind === "cron" ? (
        <Field label={t("cronLabel")} note={t("cronDescription")}>
          <Input
            className={styles.cron}
            value={trigger.expression}
            disabled={disabled}
            onChange={(event) => onChange({ ...trigger, expression: event.target.value })}
          />
        </Field>
      ) : (
        <WindowTriggerEditor trigger={trigger} disabled={disabled} onChange={onChange} />
      )}
      <PanelSection
        title={
          <span className={styles.heading}>
            <Clock /> {t("previewTitle")}
          </span>
        }
      >
        {error ? (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        ) : (
          <ol className={styles.preview}>
            {preview.items.map((time) => (
              <li key={time}>{formatScheduleDate(time, timezone)}</li>
            ))}
          </ol>
        )}
      </PanelSection>
    </div>
  );
}
