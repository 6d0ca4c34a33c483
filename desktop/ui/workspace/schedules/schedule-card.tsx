/*
 * Shows one schedule as a list item: its state, its actions, a summary line and facts about the
 * next and the latest run. The card changes nothing about the schedule itself; the actions go to
 * the parent's callbacks, and busyKey comes back to show which change is under way. Only opening a
 * run is done directly, through the store or FireReference.
 */
import { History, Pencil, Play, Trash2 } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { Card, Facts } from "../../kit/sheets/index.ts";
import { Badge } from "../../kit/states/index.ts";
import type { Tone } from "../../kit/theme/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import { selectRun } from "../../store/index.ts";
import { FireReference } from "./fire-reference.tsx";
import {
  fireTone,
  formatFireReference,
  formatFireStatus,
  formatScheduleDate,
  formatWorkflowScheduleTrigger,
} from "./schedule-texts.ts";
import styles from "./schedules.module.css";

interface ScheduleCardProps {
  schedule: WorkflowScheduleRecord;
  source: ProjectSource;
  /**
   * Missing as long as the schedule has no known fire; the facts then show placeholders, and the
   * reason field a plain "-".
   */
  latestFire?: WorkflowScheduleFire;
  /** Of the change under way: the schedule's id and what is done with it. */
  busyKey?: string;
  /**
   * Called for enabling and disabling alike, without the wanted state, so the parent has to take
   * it from the schedule.
   */
  onToggle(): void;
  onRun(): void;
  onOpenHistory(): void;
  onEdit(): void;
  onDelete(): void;
}

/**
 * The last fact has three forms. A latest fire with a run that waits for input gets a button to
 * answer it, one with any other run gets the link from FireReference, and without a run the
 * formatted reason stands there as text.
 */
export function ScheduleCard(props: ScheduleCardProps) {
  const { schedule, source, latestFire, busyKey } = props;
  // The next time is shown only while the schedule is enabled, even if nextFireAt still has a
  // value.
  const { id, name, enabled, entrypointId, trigger, timezone, nextFireAt } = schedule;
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // Passed as objectId to the toggle and answer buttons, whose texts are the same on every card.
  // The icon buttons carry the name in their aria-label instead.
  const nameId = useId();
  // Any change under way disables the five action buttons, even one that belongs to another
  // schedule, as the id isn't compared here. The busy mark does compare it: for schedule "a1", the
  // key "a1:run" marks only the run button of that card. The buttons that open a run don't depend
  // on this.
  const disabled = busyKey !== undefined;
  // A local schedule gets a fixed text for the current development state, while others name the
  // version they are bound to.
  const version =
    source === "local"
      ? t("sourceCurrentDev")
      : t("targetVersion", { version: schedule.resolvedTarget });
  const summary = [formatWorkflowScheduleTrigger(trigger), timezone, version];
  return (
    <li>
      <Card className={styles.schedule}>
        <header>
          <h3 id={nameId} title={name}>
            {name}
          </h3>
          <Badge variant={enabled ? "success" : "muted"}>
            {enabled ? t("enabled") : t("disabled")}
          </Badge>
          <code title={entrypointId} className={styles.entrypoint}>
            {entrypointId}
          </code>
          <div className={styles.actions}>
            <Button
              size="sm"
              variant="ghost"
              objectId={nameId}
              disabled={disabled}
              isBusy={busyKey === `${id}:toggle`}
              onClick={props.onToggle}
            >
              {enabled ? t("disable") : t("enable")}
            </Button>
            <DesktopIconButton
              size="sm"
              title={t("runNow")}
              aria-label={t("runNowName", { name })}
              disabled={disabled}
              isBusy={busyKey === `${id}:run`}
              onClick={props.onRun}
            >
              {busyKey !== `${id}:run` && <Play />}
            </DesktopIconButton>
            <DesktopIconButton
              size="sm"
              title={t("history")}
              aria-label={t("viewHistoryName", { name })}
              disabled={disabled}
              onClick={props.onOpenHistory}
            >
              <History />
            </DesktopIconButton>
            <DesktopIconButton
              size="sm"
              title={t("edit")}
              aria-label={t("editName", { name })}
              disabled={disabled}
              onClick={props.onEdit}
            >
              <Pencil />
            </DesktopIconButton>
            <DesktopIconButton
              size="sm"
              tone="danger"
              title={t("delete")}
              aria-label={t("deleteName", { name })}
              disabled={disabled}
              onClick={props.onDelete}
            >
              <Trash2 />
            </DesktopIconButton>
          </div>
        </header>
        <p>{summary.join(" · ")}</p>
        <Facts className={styles.facts}>
          <ScheduleFact
            label={t("nextRun")}
            value={
              enabled && nextFireAt ? formatScheduleDate(nextFireAt, timezone) : t("notScheduled")
            }
          />
          <ScheduleFact
            label={t("latestResult")}
            value={latestFire ? formatFireStatus(latestFire.status) : t("noFire")}
            tone={latestFire && fireTone(latestFire.status)}
          />
          <ScheduleFact
            label={t("scheduledFor")}
            value={latestFire ? formatScheduleDate(latestFire.scheduledFor, timezone) : "-"}
          />
          {latestFire?.runId ? (
            <div>
              <dt>{t("runIdOrReason")}</dt>
              <dd>
                {latestFire.status === "waiting_for_input" ? (
                  <Button
                    size="sm"
                    variant="soft"
                    objectId={nameId}
                    onClick={() => void selectRun(latestFire.runId!)}
                  >
                    {t("answerRun")}
                  </Button>
                ) : (
                  <FireReference fire={latestFire} />
                )}
              </dd>
            </div>
          ) : (
            <ScheduleFact
              label={t("runIdOrReason")}
              value={formatFireReference(latestFire, "-")}
              mono={latestFire !== undefined}
            />
          )}
        </Facts>
      </Card>
    </li>
  );
}

interface ScheduleFactProps {
  label: string;
  value?: string;
  /**
   * Ends up in the data-tone attribute; without a latest fire it is undefined and React leaves the
   * attribute out.
   */
  tone?: Tone;
  /**
   * Set for the reference of an actual fire, so that the "-" placeholder isn't shown as code.
   */
  mono?: boolean;
}

/**
 * One label and value pair for the list of facts. The value is repeated as the title, so a text
 * that is cut off can still be read in full.
 */
function ScheduleFact({ label, value, tone, mono }: ScheduleFactProps) {
  return (
    <div>
      <dt>{label}</dt>
      <dd title={value} data-tone={tone}>
        {mono ? <code>{value}</code> : value}
      </dd>
    </div>
  );
}
