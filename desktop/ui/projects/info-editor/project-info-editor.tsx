/*
 * Shows what a project says of itself and lets it be changed where its local side allows that. The
 * sections share one draft and one set of props, and the further ones appear as soon as the draft
 * declares them. A submit runs save(), which stores the info stage by stage, then drops the draft
 * and tells the caller. Projects that can't be edited get a note and the same sections, disabled
 * or as text.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { Cloud, Package, Pencil } from "lucide-react";
import { useState, type ReactNode, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { Button, Field, Input } from "../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { getProjectInfo, type ProjectSummary } from "../../model/projects/index.ts";
import { leaveServerWait, useDesktopStore } from "../../store/index.ts";
import { DeveloperAssistantLinksDialog } from "../assistant-links/index.ts";
import { ErrorText, loadingForAction } from "../dialog-frame/index.ts";
import { Appearance } from "./appearance.tsx";
import { Declarations } from "./declarations.tsx";
import { isPlatformMissing } from "./info-draft.ts";
import { LocalizedNames } from "./localized-names.tsx";
import { LocalPath } from "./local-path.tsx";
import { Platforms } from "./platforms.tsx";
import { ProjectUuid } from "./project-uuid.tsx";
import styles from "./project-info-editor.module.css";
import { saveProjectInfo, type SaveStage } from "./save-project-info.ts";
import { StaticInfoText } from "./static-info-text.tsx";
import { forgetInfoDraft, useInfoDraft } from "./use-info-draft.ts";

interface ProjectInfoEditorProps {
  /** With its local side alone where the project is open from this machine; the server's can only be read. */
  project: ProjectSummary;
  /** Called after each save that went well. */
  onSaved?(): void;
  /** What else can be done; it stands beside the button that saves. */
  actions?: ReactNode;
  nameRef?: Ref<HTMLInputElement>;
}

/**
 * One text for each stage that a save reports. Where the store says it is loading but no stage is
 * known here, the text of save is used.
 */
const STAGE_TEXTS = { upload: "uploadingImage", sync: "syncingIcon", save: "saving" } as const;

/** Edits what a project says of itself, not what it does. */
export function ProjectInfoEditor(props: ProjectInfoEditorProps) {
  const { project, onSaved, actions, nameRef } = props;
  const { t } = useTranslation("desktop");
  const { local } = project;
  // A project without a local side can't be edited here.
  const canEdit = local?.capabilities.updateInfo ?? false;
  const isLoading = useDesktopStore(({ projectAction }) =>
    loadingForAction(projectAction, "local", project.id, "edit-info"),
  );
  // That tells the server of the project, too, and the older description could come last.
  const isBinding = useDesktopStore(({ projectAction }) => projectAction?.action === "bind-server");
  const [draft, change] = useInfoDraft(project);
  const [stage, setStage] = useState<SaveStage>();
  const [error, setError] = useState("");
  // The store's flag covers work on this project's info that this component didn't start; the
  // stage covers its own save from first to last report.
  const isBusy = isLoading || stage !== undefined;
  useFocusAfterWork(isBusy);
  const stored = getProjectInfo(project);
  // Spread into each section, so they agree on the draft and on when they are disabled.
  const section = { stored, draft, change, disabled: isBusy || !canEdit, canEdit };

  // The draft is forgotten only after the save went well, so a failure leaves what was typed in
  // place for another try. The caller hears of it last, when the draft is gone.
  async function save(): Promise<void> {
    if (isBusy) return;
    setError("");
    try {
      // Gets the project and a way to report its stage, but not the draft held above.
      await saveProjectInfo(project, setStage);
      forgetInfoDraft(project);
      onSaved?.();
    } catch (failure) {
      setError(translateOrvantaError(failure));
    } finally {
      // Runs after success and failure; a stage left standing would keep the editor busy for good.
      setStage(undefined);
    }
  }

  // The save button stands outside the form and reaches it by id, so both ids must stay the same.
  // Appearance is outside, too: a submit in its icon dialog could otherwise bubble through React's
  // tree and start a save. If the caller gives actions, they take the place of the button that
  // cancels the wait for a server.
  return (
    <div className={styles.editor}>
      {!canEdit && <ReadOnlyNote isBuiltin={local?.origin === "builtin"} />}
      <Appearance project={project} {...section} />
      <form
        id={`project-info-${project.id}`}
        className={styles.editor}
        noValidate
        onSubmit={(event) => {
          // The browser would otherwise submit the form itself and load the page anew.
          event.preventDefault();
          // React hands events on to parents in its tree, even out of a portal, so a form further
          // up would take this submit for its own.
          event.stopPropagation();
          void save();
        }}
      >
        <Field label={t("defaultProjectName")} isGroup={!canEdit}>
          {canEdit ? (
            <Input
              ref={nameRef}
              value={draft.name}
              placeholder={t("defaultProjectNamePlaceholder")}
              disabled={isBusy}
              onChange={(event) => change({ name: event.target.value })}
            />
          ) : (
            <StaticInfoText value={project.name} />
          )}
        </Field>
        <Declarations {...section} />
        {draft.declarations.includes("multilingual") && <LocalizedNames {...section} />}
        {draft.declarations.includes("multiplatform") && <Platforms {...section} />}
      </form>
      {local && <LocalPath projectId={local.id} folderPath={local.folderPath} />}
      <ProjectUuid project={project} />
      {local?.origin === "user" && local.capabilities.editSource && (
        <Field label={t("assistantLinkedProjects")} isGroup>
          <div className={styles.line}>
            <DeveloperAssistantLinksDialog project={local} />
          </div>
        </Field>
      )}
      {canEdit && <SaveNote />}
      <div className={styles.foot}>
        <ErrorText message={error} />
        {actions ??
          (isBusy && local?.serverBinding && (
            <Button onClick={leaveServerWait}>{t("cancel")}</Button>
          ))}
        {canEdit && (
          <Button
            variant="primary"
            type="submit"
            form={`project-info-${project.id}`}
            disabled={isBinding || isPlatformMissing(stored, draft)}
            isBusy={isBusy}
          >
            {!isBusy && <Pencil />}
            {t(isBusy ? STAGE_TEXTS[stage ?? "save"] : "saveProjectInfo")}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * A project without a local side has no origin, so it gets the text for the cloud.
 */
function ReadOnlyNote({ isBuiltin }: { isBuiltin: boolean }) {
  const { t } = useTranslation("desktop");
  return (
    <div role="note" className={styles.readOnly}>
      {isBuiltin ? <Package /> : <Cloud />}
      <strong>{t(isBuiltin ? "builtinProject" : "cloudProject")}</strong>
      <Badge variant={isBuiltin ? "warning" : "accent"}>{t("readonly")}</Badge>
      <p>
        {t(isBuiltin ? "builtinProjectReadonlyDescription" : "cloudProjectReadonlyDescription")}
      </p>
    </div>
  );
}

/** The text marks what is code. */
function SaveNote() {
  const { t } = useTranslation("desktop");
  // The pattern matches the opening and the closing tag, so a text with one marked word gives
  // three parts: "Kept in X now", with X marked, becomes "Kept in ", "X" and " now". A translation
  // needs exactly one such pair, as parts after the third are dropped.
  const [before, code, after] = t("saveNote").split(/<\/?code>/);
  return (
    <p className={styles.note}>
      {before}
      <code>{code}</code>
      {after}
    </p>
  );
}
