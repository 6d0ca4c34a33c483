/*
 * Shows the icon, name and kind of a project from the unsaved draft, and opens the icon editor on
 * that draft. What the editor applies goes through change into the same draft, so it waits there
 * with the other entries. The server binding and the connection decide whether an image can be
 * uploaded and which hint is given.
 */
import { resolveWorkflowProjectName } from "@orvanta/shared/project-info";
import { getWorkflowProjectTypeDefinition } from "@orvanta/shared/project-types";
import { Palette } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { Button, Field } from "../../kit/controls/index.ts";
import { isSignedInTo } from "../../model/connection/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { readServerBinding, useDesktopStore } from "../../store/index.ts";
import { ProjectIconEditorDialog, useBlobAddress } from "../icon-editor/index.ts";
import { ProjectAppCardIcon } from "../project-card/index.ts";
import { describeImageUpload } from "./image-upload.ts";
import { createProjectInfo } from "./info-draft.ts";
import styles from "./project-info-editor.module.css";
import type { InfoSectionProps } from "./section.ts";

/** The project as its card will show it. */
export function Appearance(props: InfoSectionProps & { project: ProjectSummary }) {
  const { project, stored, draft, change, disabled, canEdit } = props;
  const { t, i18n } = useTranslation("desktop");
  const connection = useDesktopStore((state) => state.connection);
  // The dialog is mounted only while this is true, so each opening starts from the draft as it is
  // then.
  const [isIconOpen, setIsIconOpen] = useState(false);
  const pendingAddress = useBlobAddress(draft.pendingImage);
  const { projectType } = project;
  const { local } = project;
  // Compared field by field, so a new object with equal fields causes no render. Without a local
  // side there is no binding, and so no upload.
  const binding = useDesktopStore(useShallow((state) => local && readServerBinding(local, state)));
  // A name of spaces alone counts as empty and falls back to the project's own.
  const defaultName = draft.name.trim() || project.name;
  // Names by language count only while the draft declares them. They are resolved from the info
  // that the draft would store, so a name shows as it is typed.
  const name = draft.declarations.includes("multilingual")
    ? resolveWorkflowProjectName(defaultName, createProjectInfo(stored, draft), i18n.language)
    : defaultName;
  // Labels of project types are in the common namespace, not in the desktop one that t uses by
  // default.
  const type = t(getWorkflowProjectTypeDefinition(projectType).labelKey, { ns: "common" });
  return (
    <Field label={t("projectAppearance")} isGroup>
      <div className={styles.line}>
        <ProjectAppCardIcon
          size="lg"
          appCard={draft.appCard}
          iconUrl={draft.removesImage ? null : pendingAddress}
          projectName={name}
        />
        <div className={styles.identity}>
          <strong title={name}>{name}</strong>
          <small>{t("projectKind", { type })}</small>
        </div>
        {canEdit && (
          <Button size="sm" disabled={disabled} onClick={() => setIsIconOpen(true)}>
            <Palette />
            {t("editIcon")}
          </Button>
        )}
        {isIconOpen && (
          <ProjectIconEditorDialog
            appCard={draft.appCard}
            pendingImage={draft.pendingImage}
            removesImage={draft.removesImage}
            projectName={name}
            projectType={projectType}
            canUpload={binding !== undefined && isSignedInTo(connection, binding.serverUrl)}
            uploadHint={describeImageUpload(binding, connection)}
            isBusy={disabled}
            onApply={change}
            onClose={() => setIsIconOpen(false)}
          />
        )}
      </div>
    </Field>
  );
}
