import { translateOrvantaError } from "@orvanta/shared/i18n";
import { Check, CloudUpload } from "lucide-react";
import { useMemo, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { Button, Checkbox, Field, TextArea } from "../../kit/controls/index.ts";
import { DialogBody, DialogFooter } from "../../kit/overlays/index.ts";
import { Alert, Ring } from "../../kit/states/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { publish, useDesktopStore } from "../../store/index.ts";
import { useDataSources } from "./data-sources.ts";
import { listPublishDependencies } from "./publish-dependencies.ts";
import styles from "./publishing.module.css";
import { ReferencedProjects } from "./referenced-projects.tsx";
import {
  createPublishOptions,
  planRelease,
  type PreviousPublishSettings,
  type ReleaseChoices,
  type ReleasePlan,
} from "./release-plan.ts";
import { ReleaseTargets } from "./release-targets.tsx";
import { readDependencyStatus, readPreviousSettings, useReading } from "./server-side.ts";

interface ReleaseFormProps {
  project: ProjectSummary;
  releaseLogRef: RefObject<HTMLTextAreaElement | null>;
  onCancel(): void;
}

/** What the user says of the next version. */
export function ReleaseForm({ project, releaseLogRef, onCancel }: ReleaseFormProps) {
  const { t } = useTranslation("desktop");
  const { id: projectId, projectType } = project;
  const { desktopPlatform } = window.orvantaDesktop;
  const isLoading = useDesktopStore((state) => state.loading);
  const workflows = useDesktopStore((state) => state.workflows);
  const isOnServer = workflows.some(({ id, server }) => id === projectId && server);
  const dataSources = useDataSources(projectType);
  const question = useMemo(
    () => ({ projectId, projectType, isOnServer, readsOthers: dataSources.length > 0 }),
    // The server answers for the sources that the board declares now.
    [projectId, projectType, isOnServer, dataSources],
  );
  const previous = useReading(question, readPreviousSettings);
  const status = useReading(question, readDependencyStatus);
  const [releaseLog, setReleaseLog] = useState("");
  const [choices, setChoices] = useState<ReleaseChoices>({});

  const dependencies = listPublishDependencies(dataSources, workflows, status.value);
  const context = { projectType, desktopPlatform, previous: previous.value, dependencies };
  const plan = planRelease(context, choices);
  const choose = (choice: ReleaseChoices) => setChoices({ ...choices, ...choice });
  const isUnsettled = previous.isLoading || previous.error !== undefined;
  const isReady =
    !isUnsettled &&
    !status.isLoading &&
    status.error === undefined &&
    plan.unresolvedCount === 0 &&
    !plan.hasNoTarget;

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        void publish(createPublishOptions(context, plan, releaseLog));
      }}
    >
      <DialogBody>
        <PreviousSettings reading={previous} />
        <Field label={t("releaseLog")} note={t("releaseLogDescription")}>
          <TextArea
            ref={releaseLogRef}
            className={styles.releaseLog}
            placeholder={t("releaseLogPlaceholder")}
            value={releaseLog}
            onChange={(event) => setReleaseLog(event.target.value)}
          />
        </Field>
        <ReleaseTargets
          projectType={projectType}
          plan={plan}
          disabled={isUnsettled}
          onChange={(targets) => choose({ targets })}
        />
        <Checkbox
          checked={plan.keepsSource}
          disabled={plan.needsSource || isUnsettled}
          note={t(readSourceNote(plan, projectType === "kanban"))}
          onChange={(event) => choose({ keepsSource: event.target.checked })}
        >
          {t("retainOriginalSource")}
        </Checkbox>
        {dependencies.length > 0 && (
          <ReferencedProjects
            rows={dependencies}
            plan={plan}
            isLoading={status.isLoading || previous.isLoading}
            error={status.error}
            disabled={previous.error !== undefined}
            onChange={(chosen) => choose({ dependencies: chosen })}
          />
        )}
      </DialogBody>
      <DialogFooter>
        <Button disabled={isLoading} onClick={onCancel}>
          {t("cancel")}
        </Button>
        <Button type="submit" variant="primary" isBusy={isLoading} disabled={!isReady}>
          {!isLoading && <CloudUpload />}
          {t("publish")}
        </Button>
      </DialogFooter>
    </form>
  );
}

function readSourceNote({ isGroup, targets, keepsSource }: ReleasePlan, isBoard: boolean) {
  if (isGroup) return "projectGroupSourceSnapshotDescription";
  if (targets.isLocal) return "desktopTargetsRequireSourceDescription";
  if (isBoard) return "kanbanSourceSnapshotDescription";
  return keepsSource ? "retainOriginalSourceOnDescription" : "retainOriginalSourceOffDescription";
}

/** Tells where the choices come from that the form begins with. */
function PreviousSettings({
  reading: { isLoading, value, error },
}: {
  reading: ReturnType<typeof useReading<unknown, PreviousPublishSettings | undefined>>;
}) {
  const { t } = useTranslation("desktop");
  const version = useDesktopStore((state) => state.latestVersion);
  const { desktopPlatform } = window.orvantaDesktop;
  if (isLoading) {
    return (
      <p role="status" className={styles.note}>
        <Ring />
        {version
          ? t("readingVersionPublishSettings", { version })
          : t("checkingPreviousPublishSettings")}
      </p>
    );
  }
  if (error !== undefined) {
    return <Alert message={translateOrvantaError(error, t("previousPublishSettingsLoadFailed"))} />;
  }
  if (!value) return undefined;
  const isForOthers = value.executionTargets.desktop.some(
    (platform) => platform !== desktopPlatform,
  );
  return (
    <>
      <p role="status" className={styles.note}>
        <Check />
        {t("loadedVersionPublishSettings", { version: value.version })}
      </p>
      {isForOthers && <Alert tone="warning" message={t("previousDesktopTargetsNotInherited")} />}
    </>
  );
}
