/*
 * Puts together the header with the save status, the toolbar for choosing and managing
 * configurations, one alert and the parameter form. Two separate paths lead out of it: form
 * changes go to the drafts, which save them after a delay, while toolbar operations go through a
 * single action runner. The toolbar controls share that runner, so a pending action in one
 * disables the other and the form too. The alert reports problems from both paths.
 */
import { SlidersHorizontal } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { KanbanValues } from "@orvanta/shared/kanban-project";
import type { KanbanConfiguration } from "../../../../host/store/types.ts";
import { Button } from "../../../kit/controls/index.ts";
import { PanelHeader, SheetBody } from "../../../kit/sheets/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import { readParamFormValue } from "../../../model/params/index.ts";
import {
  openAttachment,
  resolveAttachmentPreview,
  uploadParamFiles,
} from "../../../store/index.ts";
import { ParamsForm } from "../../input/params-form/index.ts";
import type { BoardConfigurations } from "./board-configurations.ts";
import type { ConfigurationDrafts, DraftsState } from "./configuration-drafts.ts";
import { ConfigurationActions } from "./configuration-actions.tsx";
import { ConfigurationPicker } from "./configuration-picker.tsx";
import styles from "./configuration-panel.module.css";
import { SaveStatus } from "./save-status.tsx";
import { useActions } from "./use-actions.ts";

interface ConfigurationPanelProps {
  configurations: BoardConfigurations;
  active: KanbanConfiguration;
  /**
   * Stored values with the unsaved changes already on top, limited to what the parameters allow.
   */
  values: KanbanValues;
  /**
   * The object takes edits and flushes; the state beside it is the snapshot that this render
   * shows.
   */
  drafts: ConfigurationDrafts;
  draftsState: DraftsState;
}

/** Chooses and changes what a board is shown with. Every change is saved by itself. */
export function ConfigurationPanel(props: ConfigurationPanelProps) {
  const { configurations, active, values, drafts, draftsState } = props;
  const { params, operations } = configurations;
  const { t } = useTranslation("common");
  const actions = useActions();
  const isBusy = actions.pendingKey !== undefined;
  // A failure carries its whole action, including the run function with the configuration it was
  // started for, so handing it back to the runner repeats the same thing.
  const { failure } = actions;
  // The rename and delete dialogs show their own failure, which would otherwise also appear behind
  // them.
  const isToldInDialog = failure?.key === "rename" || failure?.key === "delete";
  // A draft error comes first, because a failed flush also stops switching and duplicating, and
  // those then leave no failure of their own. Its retry is in the header, so the alert offers a
  // button just for a failed action.
  const message = draftsState.error ?? (isToldInDialog ? undefined : failure?.message);
  return (
    <>
      <PanelHeader
        icon={<SlidersHorizontal />}
        title={t("paramSettings")}
        actions={
          <SaveStatus
            status={draftsState.status}
            isDisabled={isBusy}
            onRetry={() => void drafts.flush()}
          />
        }
      />
      <SheetBody className={styles.body}>
        <div className={styles.toolbar}>
          <ConfigurationPicker
            configurations={configurations}
            active={active}
            drafts={drafts}
            actions={actions}
          />
          <ConfigurationActions
            configurations={configurations}
            active={active}
            drafts={drafts}
            actions={actions}
          />
        </div>
        {message && (
          <Alert message={message}>
            {!draftsState.error && failure && (
              <Button size="sm" disabled={isBusy} onClick={() => void actions.start(failure)}>
                {t("retry")} {failure.label}
              </Button>
            )}
          </Alert>
        )}
        <ParamsForm
          // A file that comes late belongs to the configuration for which it was chosen.
          key={active.id}
          variant="settings"
          params={params}
          values={values}
          auxiliaryOpen
          hideAuxiliaryToggle
          disabled={isBusy}
          onChange={(name, change) => {
            // Read from the store at the time of the call, since the values of this render may be
            // older: a second change before the next render, or an upload that ends late, must
            // build on the first.
            const newest = { ...values, ...drafts.store.getState().edited.get(active.id) };
            const value = change(readParamFormValue(newest, name));
            // Passes the one changed parameter. The drafts merge it with earlier unsaved changes
            // of this configuration, so parameters the user left alone are not written back.
            drafts.edit(active.id, { [name]: value }, operations.save);
          }}
          onFileUpload={uploadParamFiles}
          onOpenAttachment={openAttachment}
          onResolveAttachmentPreview={resolveAttachmentPreview}
        />
      </SheetBody>
    </>
  );
}
