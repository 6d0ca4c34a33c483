/*
 * Lets the user describe the next version and hands the result to the store's `publish`. Two
 * readings from the server, the settings of the last version and the state of the source projects,
 * form a context together with the declared data sources. `planRelease` turns that context and the
 * user's own choices into a plan on every render; the fields display the plan, and their changes
 * go back into the choices. On submission, `createPublishOptions` translates the same plan.
 * Publishing is blocked while something is being read or an obstacle remains, and the release log
 * outlives the form in a map of this module.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { Check, CloudUpload } from "lucide-react";
import { useMemo, useState, type ReactNode, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { useCaretAtEnd } from "../../kit/focus/index.ts";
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
  /**
   * Comes from outside, so that the owner of the dialog can reach the text field too; the caret is
   * placed through it.
   */
  releaseLogRef: RefObject<HTMLTextAreaElement | null>;
  /** Takes the place of the main button while nobody is signed in. */
  signInButton: ReactNode;
  onCancel(): void;
}

/** What was written for versions that have not come about, by the places of their projects. */
const unpublishedLogs = new Map<string, string>();

/** What the user says of the next version. */
export function ReleaseForm(props: ReleaseFormProps) {
  const { project, releaseLogRef, signInButton, onCancel } = props;
  const { t } = useTranslation("desktop");
  const { id: projectId, projectType } = project;
  // Null on a system that no version can be published for; the plan then never has a local target.
  const { desktopPlatform } = window.orvantaDesktop;
  const isLoading = useDesktopStore((state) => state.loading);
  const workflows = useDesktopStore((state) => state.workflows);
  const isOnServer = workflows.some(({ id, server }) => id === projectId && server);
  const dataSources = useDataSources(projectType);
  const apiKey = useDesktopStore(({ connection }) => connection.apiKey);
  // The memo keeps the same question object from render to render until one of its dependencies
  // changes.
  const question = useMemo(
    () => ({ projectId, projectType, apiKey, readsOthers: dataSources.length > 0 }),
    // The server answers for the sources that the board declares now.
    [projectId, projectType, apiKey, dataSources],
  );
  const previous = useReading(question, readPreviousSettings);
  // Kept apart from the first question: when the project appears on the server, the state of its
  // sources is asked about anew without touching the question for the previous settings.
  const statusQuestion = useMemo(() => ({ ...question, isOnServer }), [question, isOnServer]);
  const status = useReading(statusQuestion, readDependencyStatus);
  // Two local copies of one project share an id but not a folder, so each keeps a log of its own.
  // The id serves where there is no local folder.
  const place = project.local?.folderPath ?? projectId;
  // The map is consulted for the first render; from then on the state leads. This brings back the
  // text after the dialog was closed or a release failed.
  const [releaseLog, setReleaseLog] = useState(unpublishedLogs.get(place) ?? "");
  useCaretAtEnd(releaseLogRef);
  // Holds nothing but what the user has changed. While it is empty, the plan follows the previous
  // settings, even when these arrive after the first render.
  const [choices, setChoices] = useState<ReleaseChoices>({});

  const dependencies = listPublishDependencies(dataSources, workflows, status.value);
  const context = { projectType, desktopPlatform, previous: previous.value, dependencies };
  const plan = planRelease(context, choices);
  // Merges at the top level, so `targets` and `dependencies` must be passed whole. Choosing `{
  // keepsSource: false }` leaves both of them out, and they go on following the last version.
  const choose = (choice: ReleaseChoices) => setChoices({ ...choices, ...choice });
  // Without the last settings the defaults are unknown, so the targets and the source checkbox
  // stay locked while these load and after they failed to. Trouble with the source projects alone
  // does not lock them.
  const isUnsettled = previous.isLoading || previous.error !== undefined;
  const isReading = previous.isLoading || status.isLoading;
  const obstacle = describeObstacle();

  // Gives one obstacle at a time, the most basic first: with no target and two unresolved
  // projects, the target is named. It is called above its own declaration, which hoisting allows,
  // but the constants it reads must already be set by then.
  function describeObstacle(): string | undefined {
    if (previous.error !== undefined) {
      return translateOrvantaError(previous.error, t("previousPublishSettingsLoadFailed"));
    }
    if (status.error !== undefined) {
      return translateOrvantaError(status.error, t("dependencyStatusLoadFailed"));
    }
    // A plan made from half of the answers could report projects as missing that the server does
    // have. The button is disabled through `isReading` meanwhile, so silence here does not open
    // the way.
    if (isReading) return undefined;
    if (plan.hasNoTarget) return t("selectAtLeastOneExecutionTarget");
    const { unresolvedCount: count } = plan;
    return count > 0 ? t("unresolvedDependenciesBlockPublish", { count }) : undefined;
  }

  // Forgets the kept log once a version has come about. When `publish` yields false, the text
  // remains for the next attempt.
  async function submit(): Promise<void> {
    const isPublished = await publish(createPublishOptions(context, plan, releaseLog));
    if (isPublished) unpublishedLogs.delete(place);
  }

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load a new page and lose
        // the window's state.
        event.preventDefault();
        void submit();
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
            onChange={({ target }) => {
              // Written on each change, not on closing, so that the text survives however the form
              // goes away. The state beside it is what renders the field.
              unpublishedLogs.set(place, target.value);
              setReleaseLog(target.value);
            }}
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
        {dependencies.length > 0 && status.error === undefined && (
          <ReferencedProjects
            rows={dependencies}
            plan={plan}
            isLoading={isReading}
            disabled={previous.error !== undefined}
            onChange={(chosen) => choose({ dependencies: chosen })}
          />
        )}
      </DialogBody>
      <DialogFooter>
        {obstacle !== undefined && <Alert message={obstacle} />}
        <Button disabled={isLoading} onClick={onCancel}>
          {t("cancel")}
        </Button>
        {signInButton || (
          <Button
            type="submit"
            variant="primary"
            isBusy={isLoading}
            disabled={isReading || obstacle !== undefined}
          >
            {!isLoading && <CloudUpload />}
            {t("publish")}
          </Button>
        )}
      </DialogFooter>
    </form>
  );
}

/**
 * Explains the checkbox by the first reason that holds. A board may also be a group, so the group
 * is asked about first; the first three cases are those where the sources are kept regardless of
 * choice, and the last line describes the user's own setting.
 */
function readSourceNote({ isGroup, targets, keepsSource }: ReleasePlan, isBoard: boolean) {
  if (isGroup) return "projectGroupSourceSnapshotDescription";
  if (targets.isLocal) return "desktopTargetsRequireSourceDescription";
  if (isBoard) return "kanbanSourceSnapshotDescription";
  return keepsSource ? "retainOriginalSourceOnDescription" : "retainOriginalSourceOffDescription";
}

/** Tells where the choices come from that the form begins with. */
function PreviousSettings({
  reading: { isLoading, value },
}: {
  reading: ReturnType<typeof useReading<unknown, PreviousPublishSettings | undefined>>;
}) {
  const { t } = useTranslation("desktop");
  // The number for the loading note has to come from the store, as the reading has no value yet.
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
  // Covers a project without an earlier version and a failed reading alike; the form's footer
  // reports the failure.
  if (!value) return undefined;
  // True for ["macos", "windows"] on macOS: the plan takes over just the platform of this machine,
  // and the warning says that the others are dropped. Where the platform is null, any desktop
  // target counts.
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
