/*
 * Lets the user make or change a schedule in a dialog and hands the result to `onSave`. The state
 * has two parts: the draft holds name, target, entrypoint, time zone, trigger and stored
 * parameters, and `typed` holds only the parameter texts changed in the form. Each render derives
 * the rest: the target's structure gives the entrypoint and its parameters, stored and typed
 * values are laid over the defaults, and the draft gives the preview. Saving checks name,
 * entrypoint and parameters, then turns the texts into typed values.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import {
  WORKFLOW_SCHEDULE_NAME_MAX_LENGTH,
  type WorkflowScheduleInput,
  type WorkflowSchedulePreset,
} from "@orvanta/shared/schedules";
import { listRunFlags, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { CalendarClock } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { WorkflowScheduleRecord } from "../../../../host/store/types.ts";
import {
  Button,
  Field,
  Input,
  SegmentedControl,
  Select,
  useToldError,
} from "../../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import { PanelSection } from "../../../kit/sheets/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import { readParamFormValue, type ParamFormValues } from "../../../model/params/index.ts";
import { hasSameContent, type ProjectSource } from "../../../model/projects/index.ts";
import { createServerWait, uploadWorkflowFiles } from "../../../store/index.ts";
import { ParamsForm, useParamIssues } from "../../input/params-form/index.ts";
import type { SaveSchedule } from "../save-schedule.ts";
import { toScheduleInput } from "../schedule-repository.ts";
import styles from "./editor.module.css";
import { createScheduleDraft, DEFAULT_TRIGGERS, readPreview } from "./schedule-draft.ts";
import { createFormValues, formValuesToScheduleInputs } from "./schedule-values.ts";
import { TargetField } from "./target-field.tsx";
import { Timing } from "./timing.tsx";
import { useTargetStructure } from "./use-target-structure.ts";

interface ScheduleEditorDialogProps {
  projectId: string;
  source: ProjectSource;
  /** What it can run, the default first. */
  targets: string[];
  /** Absent for a new one. */
  schedule?: WorkflowScheduleRecord;
  /** What a new one begins with. */
  preset?: WorkflowSchedulePreset;
  isBusy: boolean;
  /**
   * A rejection is shown in the dialog, which stays open. After success nothing here calls
   * `onClose`, so closing is up to the owner.
   */
  onSave: SaveSchedule;
  onClose(): void;
}

/**
 * Stands outside the component so that renders share one wait: `save` takes its signal from it,
 * and cancelling while busy leaves it.
 */
const [beginSave, leaveSave] = createServerWait();

/** What runs, when, and with which parameters. The next runs show at once whether that can be. */
export function ScheduleEditorDialog(props: ScheduleEditorDialogProps) {
  const { projectId, source, targets, schedule, preset, isBusy, onSave, onClose } = props;
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  // The draft is made on the first render only; later changes of `schedule`, `preset` or `targets`
  // don't reach an open dialog. Without targets it begins with an empty one.
  const [draft, setDraft] = useState(() => createScheduleDraft(schedule, preset, targets[0] ?? ""));
  /** Only what the user has changed: it outlives a change of the sources, and goes along to another version. */
  const [typed, setTyped] = useState<ParamFormValues>({});
  // A missing name is complained of only after a first attempt to save.
  const [wasSubmitted, setWasSubmitted] = useState(false);
  const [error, setError] = useState<string>();
  const nameInput = useRef<HTMLInputElement>(null);

  const { name, enabled, resolvedTarget, timezone, trigger } = draft;
  const target = useTargetStructure(projectId, source, resolvedTarget);
  const { structure, isLoading } = target;
  // Without a structure there are no entrypoints and no default; a structure that names no default
  // gets its first entrypoint.
  const { entrypoints = [], defaultEntrypoint = entrypoints[0]?.id } = structure ?? {};
  const find = (wanted?: string) => entrypoints.find(({ id }) => id === wanted);
  // A schedule whose entrypoint is gone waits until the user picks another one.
  const entrypoint = find(draft.entrypointId) ?? (schedule ? undefined : find(defaultEntrypoint));
  const params = entrypoint?.params?.map((param) => ({ ...param, panel: "main" as const })) ?? [];
  // What the form would show without any edit: stored values over the parameters' defaults. Stored
  // names that the entrypoint no longer has fall away here.
  const initial = createFormValues(params, draft.paramValues);
  // Typed texts win over stored ones. `typed` may still hold names from another target; they do no
  // harm on saving, as `formValuesToScheduleInputs` walks through `params` only.
  const values = { ...initial, ...typed };
  const { issues, check, forget, isAwaitingFiles } = useParamIssues(params, values, {
    flags: listRunFlags(params),
    // Goes through the whole of `save` again instead of resuming it, so name, entrypoint and
    // parameters are checked once more.
    onReady: () => void save(),
    besides: draft,
  });
  // A bad time zone or trigger gives no items, and that disables the save button below.
  const preview = readPreview(draft);
  const timezoneError = useToldError(preview.timezoneError, timezone);
  // Builds on the current draft, not on the one of this render, so two changes in a row both last.
  const change = (changed: Partial<WorkflowScheduleInput>) =>
    setDraft((current) => ({ ...current, ...changed }));

  // The entrypoint's id and the typed values are kept: if the next target has an entrypoint with
  // that id, the form goes on with them. If not, a new schedule moves to the default, and an
  // existing one has none until the user picks it.
  function chooseTarget(next: string): void {
    change({ resolvedTarget: next });
    setError(undefined);
  }

  // Parameters belong to an entrypoint, so stored and typed values both go; otherwise a value
  // could slip into a parameter of the same name. Going back to the first entrypoint doesn't bring
  // the stored ones back.
  function chooseEntrypoint(entrypointId: string): void {
    change({ entrypointId, paramValues: {} });
    setTyped({});
    forget();
    setWasSubmitted(false);
    setError(undefined);
  }

  async function save(): Promise<void> {
    setWasSubmitted(true);
    setError(undefined);
    if (!name.trim()) nameInput.current!.focus();
    // `check` comes last: parameters aren't checked until there are a name and an entrypoint.
    if (!name.trim() || !entrypoint || !check()) return;
    try {
      // Inside the `try` because it throws as well, for instance for a number that can't be read;
      // its message then appears in the alert.
      const paramValues = formValuesToScheduleInputs(params, values);
      const input = { ...draft, entrypointId: entrypoint.id, paramValues };
      // What the form leaves out by itself is no change.
      const isUntouched = hasSameContent(
        values,
        createFormValues(params, schedule?.paramValues ?? {}),
      );
      // The schedule as it was opened, passed along with the input. If a stored 5 shows the same
      // text as the default 5, the conversion drops it and `input` has no such parameter. With the
      // form untouched, `opened` therefore takes the same converted values, or the two would
      // differ without any edit. For a new schedule it is undefined.
      const opened = schedule && {
        ...toScheduleInput(schedule),
        ...(isUntouched && { paramValues }),
      };
      await onSave({ input, opened, signal: beginSave() });
    } catch (failure) {
      setError(translateOrvantaError(failure, t("saveFailed")));
    }
  }

  /** What goes wrong would be told behind the dialog. */
  async function uploadFiles({ accept }: WorkflowParamDefinition) {
    setError(undefined);
    try {
      return await uploadWorkflowFiles(accept);
    } catch (failure) {
      setError(translateOrvantaError(failure));
      // Resolves with undefined instead of rejecting, as the message is already in the alert.
      return undefined;
    }
  }

  // This machine always answers.
  const canLeave = source === "server";
  // While busy, cancelling gives up the wait and leaves the dialog open; otherwise it closes. For
  // a local project the button is disabled while busy.
  const cancel = isBusy ? leaveSave : onClose;
  const title = preset ? t("editorPresetTitle", { title: preset.title }) : t("editorCreateTitle");
  // Stands in the entrypoint's select when none is found and the draft has no id to show instead.
  const missing = isLoading ? t("loadingEntrypoints") : t("noEntrypoints");
  // A failed save or upload hides a failure to read the target; choosing another target clears the
  // former.
  const failure = error ?? target.error;
  return (
    <Dialog
      isBusy={isBusy}
      canLeave={canLeave}
      // A press beside it must not lose what the user has written.
      onOpenChange={(_, reason) => reason !== "outside" && cancel()}
    >
      <DialogContent width="760px" onSubmit={() => void save()}>
        <DialogHeader icon={<CalendarClock />}>
          <DialogTitle>{schedule ? t("editorEditTitle") : title}</DialogTitle>
          <DialogDescription>{t("desktopEditorDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <div className={styles.fields}>
            <Field
              label={t("nameLabel")}
              issue={wasSubmitted && !name.trim() ? t("nameRequired") : undefined}
            >
              <Input
                ref={nameInput}
                value={name}
                maxLength={WORKFLOW_SCHEDULE_NAME_MAX_LENGTH}
                disabled={isBusy}
                onChange={(event) => change({ name: event.target.value })}
              />
            </Field>
            <Field label={t("statusLabel")} note={t("statusDescription")} isGroup>
              <SegmentedControl
                ariaLabel={t("statusAria")}
                value={enabled ? "enabled" : "disabled"}
                disabled={isBusy}
                options={[
                  { value: "enabled", label: t("enable") },
                  { value: "disabled", label: t("disable") },
                ]}
                onValueChange={(value) => change({ enabled: value === "enabled" })}
              />
            </Field>
            <TargetField
              source={source}
              targets={targets}
              value={resolvedTarget}
              disabled={isBusy}
              onChange={chooseTarget}
            />
            <Field label={t("entrypointLabel")}>
              <Select
                value={entrypoint?.id ?? draft.entrypointId}
                disabled={isBusy || entrypoints.length === 0}
                onChange={(event) => chooseEntrypoint(event.target.value)}
              >
                {!entrypoint && (
                  <option value={draft.entrypointId}>{draft.entrypointId || missing}</option>
                )}
                {entrypoints.map(({ id, title: label }) => (
                  <option key={id} value={id}>
                    {label} ({id})
                  </option>
                ))}
              </Select>
            </Field>
            <Field label={t("timezoneLabel")} note={t("timezoneDescription")} issue={timezoneError}>
              <Input
                value={timezone}
                disabled={isBusy}
                onChange={(event) => change({ timezone: event.target.value })}
              />
            </Field>
            <Field label={t("triggerTypeLabel")} isGroup>
              <SegmentedControl
                ariaLabel={t("triggerTypeLabel")}
                value={trigger.kind}
                disabled={isBusy}
                options={[
                  { value: "window-interval", label: t("windowType") },
                  { value: "cron", label: t("cronType") },
                ]}
                onValueChange={(kind) => change({ trigger: DEFAULT_TRIGGERS[kind] })}
              />
            </Field>
          </div>
          <Timing
            trigger={trigger}
            timezone={timezone}
            preview={preview}
            disabled={isBusy}
            onChange={(next) => change({ trigger: next })}
          />
          <PanelSection title={t("paramsTitle")} description={t("paramsDescription")}>
            {params.length === 0 ? (
              <p className={styles.note}>{isLoading ? t("paramsLoading") : t("noParams")}</p>
            ) : (
              <ParamsForm
                key={entrypoint!.id}
                variant="settings"
                params={params}
                values={values}
                disabled={isBusy}
                issues={issues}
                onChange={(param, edit) =>
                  setTyped((all) => ({
                    ...all,
                    [param]: edit(readParamFormValue({ ...initial, ...all }, param)),
                  }))
                }
                onFileUpload={uploadFiles}
                // Its own runs have had them.
                areFilesDone={({ name: param, multiple }, value) =>
                  multiple !== true && value === initial[param]
                }
              />
            )}
          </PanelSection>
        </DialogBody>
        {failure && <Alert message={failure} className={styles.failure} />}
        <DialogFooter>
          <Button disabled={isBusy && !canLeave} onClick={cancel}>
            {t("cancel")}
          </Button>
          <Button
            type="submit"
            variant="primary"
            disabled={!entrypoint || preview.items.length === 0}
            isBusy={isBusy || isAwaitingFiles}
          >
            {isBusy || isAwaitingFiles ? t("saving") : t("save")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
