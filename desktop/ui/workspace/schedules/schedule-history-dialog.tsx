/*
 * Lists the latest fires of one schedule in a dialog. They are requested from the repository when
 * the dialog appears, and the outcome lands in one of two states: the fires or an error text. The
 * body derives what it shows from these two, and pressing a run closes the dialog on the way to
 * that run.
 */
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { History } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import { Button } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { Alert, Badge, EmptyState, LoadingState } from "../../kit/states/index.ts";
import { FireReference } from "./fire-reference.tsx";
import type { WorkflowScheduleRepository } from "./schedule-repository.ts";
import { fireTone, formatFireStatus, formatScheduleDate } from "./schedule-texts.ts";
import styles from "./schedules.module.css";

interface ScheduleHistoryDialogProps {
  /**
   * Its time zone is used for the times of all fires listed, and an empty name gives way to a
   * general title.
   */
  schedule: WorkflowScheduleRecord;
  repository: WorkflowScheduleRepository;
  /**
   * Also given to each FireReference as onLeave, which calls it before selecting the run, so the
   * dialog doesn't stay open over it.
   */
  onClose(): void;
}

/**
 * Passed to the repository as the limit of the request; the dialog has no way to load more.
 */
const SHOWN_FIRES = 50;

/** What has become of a schedule, as it was when the dialog was opened. */
export function ScheduleHistoryDialog(props: ScheduleHistoryDialogProps) {
  const { schedule, repository, onClose } = props;
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // Undefined means that no answer has come yet, while an empty array means that the schedule has
  // no fires. The loading and the empty state depend on this difference.
  const [fires, setFires] = useState<WorkflowScheduleFire[]>();
  const [error, setError] = useState<string>();
  // Runs again when the repository object or the schedule's id changes, so the parent should keep
  // passing the same repository; a new one on each render would repeat the request each time.
  useEffect(() => {
    // The fallback text comes from the global i18n and not from t, which keeps t out of the
    // effect's dependencies. The failure handler ends the loading state too, as that shows only
    // while there are neither fires nor an error.
    repository
      .listFires(schedule.id, SHOWN_FIRES)
      .then(setFires, (failure: unknown) =>
        setError(translateOrvantaError(failure, i18n.t("schedule.historyLoadFailed"))),
      );
  }, [repository, schedule.id]);

  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent width="760px">
        <DialogHeader icon={<History />}>
          <DialogTitle>{schedule.name || t("historyTitle")}</DialogTitle>
          <DialogDescription>{t("historyDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          {error && <Alert message={error} />}
          {!fires && !error && <LoadingState title={t("historyLoading")} />}
          {fires?.length === 0 && (
            <EmptyState
              icon={<History />}
              title={t("historyEmptyTitle")}
              description={t("historyEmptyDescription")}
            />
          )}
          {fires && fires.length > 0 && (
            <ul className={styles.fires}>
              {fires.map((fire) => (
                <li key={fire.id}>
                  <time dateTime={fire.scheduledFor}>
                    {formatScheduleDate(fire.scheduledFor, schedule.timezone)}
                  </time>
                  <Badge variant={fireTone(fire.status)}>{formatFireStatus(fire.status)}</Badge>
                  <FireReference fire={fire} onLeave={onClose} />
                </li>
              ))}
            </ul>
          )}
        </DialogBody>
        <DialogFooter>
          <Button onClick={onClose}>{t("close")}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
