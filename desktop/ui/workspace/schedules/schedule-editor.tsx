/*
 * Lets the user create a local cron schedule in a dialog. The schedule's own settings are
 * described as workflow parameters, so the same form and checks serve both them and the parameters
 * of the chosen entrypoint. Saving checks both forms, sends one request to the desktop host and
 * closes the dialog on success; a failure is shown and the input stays for another try.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowProjectStructure } from "orvanta";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  createDefaultFormValues,
  parseSubmittedValues,
  readParamFormValue,
} from "../../model/params/index.ts";
import { ParamsForm, useParamIssues } from "../input/params-form/index.ts";
import { uploadWorkflowFiles } from "../../store/index.ts";
import { Button } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";

interface ScheduleEditorProps {
  workflowId: string;
  entrypoints: NonNullable<WorkflowProjectStructure["entrypoints"]>;
  /**
   * Called for cancelling, for a permitted dismissal and after a successful save, so it doesn't
   * tell the parent whether a schedule was made.
   */
  onClose(): void;
}

/** Creates a schedule. The host checks it, and its reason for a refusal is shown. */
export function ScheduleEditor({ workflowId, entrypoints, onClose }: ScheduleEditorProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  // The names are keys that read() uses again below, so both places must change together. The
  // suggested expression "0 9 * * 1-5" means nine o'clock from Monday to Friday, in the zone of
  // the timezone field, which starts as this machine's own.
  const settings: WorkflowParamDefinition[] = [
    { name: "name", label: t("nameLabel"), required: true, defaultValue: t("defaultName") },
    {
      name: "entrypointId",
      label: t("entrypointLabel"),
      required: true,
      control: "select",
      options: entrypoints.map(({ id, title }) => ({ value: id, label: title })),
      defaultValue: entrypoints[0]?.id,
    },
    {
      name: "expression",
      label: t("cronLabel"),
      description: t("cronDescription"),
      required: true,
      defaultValue: "0 9 * * 1-5",
    },
    {
      name: "timezone",
      label: t("timezoneLabel"),
      required: true,
      defaultValue: timezone,
    },
  ];
  // Computed on the first render only. The settings are rebuilt on each render, but their defaults
  // don't overwrite what the user has entered since.
  const [values, setValues] = useState(() => createDefaultFormValues(settings));
  // Holds only the parameters the user has changed; the defaults are added on each render.
  const [args, setArgs] = useState<Record<string, string>>({});
  const [error, setError] = useState("");
  const [isSaving, setIsSaving] = useState(false);

  // Trims, so blanks around a name or a cron expression are not saved.
  const read = (name: string) => readParamFormValue(values, name).trim();
  const entrypointId = read("entrypointId");
  // An id that matches no entrypoint gives an empty list, which hides the parameter section.
  const { params = [] } = entrypoints.find(({ id }) => id === entrypointId) ?? {};
  // Entered values win over defaults: { a: "1", b: "2" } with { b: "5" } gives { a: "1", b: "5" }.
  // Another entrypoint brings its own defaults this way without any reset.
  const paramValues = { ...createDefaultFormValues(params), ...args };
  const settingIssues = useParamIssues(settings, values);
  const paramIssues = useParamIssues(params, paramValues);

  async function save(): Promise<void> {
    // Both checks run before either result is looked at. Joining them with && would skip the
    // second form when the first has issues, and the user would learn of them one form at a time.
    const checks = [settingIssues, paramIssues].map(({ check }) => check());
    if (checks.includes(false)) return;
    setIsSaving(true);
    try {
      // A desktop schedule has to name "dev" as its target; among the known fire reasons is one
      // for schedules that don't.
      await window.orvantaDesktop.createLocalWorkflowSchedule(workflowId, {
        name: read("name"),
        enabled: true,
        resolvedTarget: "dev",
        entrypointId,
        timezone: read("timezone"),
        trigger: { kind: "cron", expression: read("expression") },
        paramValues: parseSubmittedValues(params, paramValues),
      });
      onClose();
    } catch (failure) {
      setError(translateOrvantaError(failure));
      // Reset only on failure, so the user can try again. After success the dialog is left to the
      // parent to remove.
      setIsSaving(false);
    }
  }

  return (
    <Dialog
      isBusy={isSaving}
      // A press beside it must not lose what the user has written.
      onOpenChange={(_, reason) => reason !== "outside" && onClose()}
    >
      <DialogContent width="560px" onSubmit={() => void save()}>
        <DialogHeader>
          <DialogTitle>{t("editorCreateTitle")}</DialogTitle>
        </DialogHeader>
        <DialogBody>
          <ParamsForm
            params={settings}
            values={values}
            issues={settingIssues.issues}
            onChange={(name, value) => setValues((current) => ({ ...current, [name]: value }))}
          />
          {params.length > 0 && (
            <PanelSection title={t("paramsTitle")}>
              <ParamsForm
                key={entrypointId}
                params={params}
                values={paramValues}
                issues={paramIssues.issues}
                onChange={(name, value) => setArgs((current) => ({ ...current, [name]: value }))}
                onUploadFiles={uploadWorkflowFiles}
              />
            </PanelSection>
          )}
          {error && <Alert message={error} />}
        </DialogBody>
        <DialogFooter>
          <Button disabled={isSaving} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button type="submit" variant="primary" isBusy={isSaving}>
            {isSaving ? t("saving") : t("save")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
