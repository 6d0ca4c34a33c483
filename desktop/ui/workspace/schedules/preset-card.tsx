/*
 * Shows one suggested schedule with its title, entrypoint and a button that hands the choice to
 * the parent through onUse. Nothing is created here.
 */
import type { WorkflowSchedulePreset } from "@orvanta/shared/schedules";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { Card } from "../../kit/sheets/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { formatWorkflowScheduleTrigger } from "./schedule-texts.ts";
import styles from "./schedules.module.css";

interface PresetCardProps {
  preset: WorkflowSchedulePreset;
  isDisabled: boolean;
  onUse(): void;
}

/** A schedule that the project suggests. */
export function PresetCard({ preset, isDisabled, onUse }: PresetCardProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // The description may be empty; the card then shows the formatted trigger and the time zone in
  // its place.
  const { title, description, entrypointId, trigger, timezone } = preset;
  // Unique for each card, which lets the button refer to its own title although its text is the
  // same on every card.
  const titleId = useId();
  return (
    <Card className={styles.preset}>
      <div>
        <h4>
          <span id={titleId}>{title}</span> <Badge>{entrypointId}</Badge>
        </h4>
        <p>{description || `${formatWorkflowScheduleTrigger(trigger)} · ${timezone}`}</p>
      </div>
      <Button size="sm" objectId={titleId} disabled={isDisabled} onClick={onUse}>
        {t("usePreset")}
      </Button>
    </Card>
  );
}
