/*
 * Lets the user edit the environment variables of the selected project and save them as a whole.
 * Opening asks the store to load the configuration, which comes back through the store and fills a
 * local form. Edits change only that form, until saving turns it into a payload for the store. The
 * dialog closes itself only when the save reports success.
 */
import { KeyRound } from "lucide-react";
import { useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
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
import { Alert, LoadingState } from "../../kit/states/index.ts";
import { loadEnvConfig, saveEnvConfig, useDesktopStore } from "../../store/index.ts";
import { CustomVariables } from "./custom-variables.tsx";
import { createPayload, seedEnvironment } from "./environment-form.ts";
import styles from "./project-env-dialog.module.css";
import { SystemFieldEditor } from "./system-field-editor.tsx";

export interface ProjectEnvDialogProps {
  onClose(): void;
}

/** Is open for as long as it is mounted. */
export function ProjectEnvDialog({ onClose }: ProjectEnvDialogProps) {
  const { t } = useTranslation("desktop");
  const { t: tc } = useTranslation("common");
  // Empty when no project is selected; then nothing is loaded and the description says so.
  const projectId = useDesktopStore((state) => state.selectedWorkflow);
  // Saving replaces the whole file, so only what the project itself has can be edited.
  const config = useDesktopStore(({ envConfig, selectedWorkflow }) =>
    envConfig?.workflowId === selectedWorkflow ? envConfig : null,
  );
  const error = useDesktopStore((state) => state.envError);
  const isLoading = useDesktopStore((state) => state.envLoading);
  const isSaving = useDesktopStore((state) => state.envSaving);
  // Locks the fields during a load too, because a configuration that arrives with other content
  // replaces the form and whatever was typed into it. Cancel is locked only while saving.
  const isBusy = isLoading || isSaving;
  const [form, setForm] = useState(() => seedEnvironment(config));
  // Setting state while rendering makes React render again at once, before the children show old
  // values. It ends there, as the new form carries the same JSON as its source: with no
  // configuration that is "null", the loaded one differs, the form is filled once, and the next
  // comparison is equal. Comparing text instead of objects keeps the edits when an equal
  // configuration arrives as a new object.
  if (form.source !== JSON.stringify(config)) setForm(seedEnvironment(config));

  // Before the first paint, which shall not say that there are none.
  useLayoutEffect(() => {
    if (projectId) void loadEnvConfig(projectId, "dev");
  }, [projectId]);

  async function save(): Promise<void> {
    // After a save that fails, the dialog stays open with the form as it was typed.
    if (await saveEnvConfig(createPayload(form))) onClose();
  }

  // The text that there is no environment waits until loading has ended without an error, so it
  // never stands beside either of them.
  return (
    <Dialog onOpenChange={onClose} isBusy={isSaving}>
      <DialogContent width="760px" onSubmit={() => void save()}>
        <DialogHeader icon={<KeyRound />}>
          <DialogTitle>{t("projectEnvVariables")}</DialogTitle>
          <DialogDescription>
            {projectId || t("noWorkflowSelected")}
            {config && ` · ${t("localDevelopment")}`}
          </DialogDescription>
        </DialogHeader>
        <DialogBody>
          <p className={styles.note}>{t("envScopeNote")}</p>
          {error && <Alert message={error} />}
          {isLoading && !config && <LoadingState title={t("loadingProjectEnvVariables")} />}
          {!isLoading && !config && !error && <p>{t("noProjectEnvironment")}</p>}
          {form.systemFields.length > 0 && (
            <section className={styles.section}>
              <h3>{t("systemVariables")}</h3>
              {form.systemFields.map((field) => (
                <SystemFieldEditor
                  key={field.key}
                  field={field}
                  value={form.systemValues[field.key] ?? ""}
                  disabled={isBusy}
                  onChange={(value) =>
                    setForm({ ...form, systemValues: { ...form.systemValues, [field.key]: value } })
                  }
                />
              ))}
            </section>
          )}
          {config && (
            <CustomVariables
              rows={form.rows}
              disabled={isBusy}
              onChange={(rows) => setForm({ ...form, rows })}
            />
          )}
        </DialogBody>
        <DialogFooter>
          <Button disabled={isSaving} onClick={onClose}>
            {tc("cancel")}
          </Button>
          <Button type="submit" variant="primary" isBusy={isSaving} disabled={isBusy || !config}>
            {isSaving ? t("saving") : t("saveEnvVariables")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
