/*
 * Shows the parameters of an entrypoint as fields or as one line of arguments, and starts the run.
 * Both modes meet in argsText, which useRunInput keeps in step with the fields, so submitting
 * parses that text whichever mode is on. The fields are checked only in form mode.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { Play } from "lucide-react";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { parseArgs } from "../params/index.ts";
import { ParamsForm, useParamIssues } from "../params-form/index.ts";
import { run, uploadWorkflowFiles, useDesktopStore } from "../store/index.ts";
import { Button } from "../widgets/index.ts";
import styles from "./run-view.module.css";
import { useRunInput } from "./use-run-input.ts";

interface EntrypointFormProps {
  /**
   * Together with entrypointId this makes the key under which the entered text is stored, so each
   * entrypoint keeps its own.
   */
  workflowId: string;
  entrypointId: string;
  params: WorkflowParamDefinition[];
}

/** The arguments of a run, as a form or as they would stand in a terminal. */
export function EntrypointForm({ workflowId, entrypointId, params }: EntrypointFormProps) {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  // Only the selected run counts, and only while it is "running"; one that waits for input doesn't
  // block a new start.
  const isRunning = useDesktopStore((state) => state.selectedRun?.status === "running");
  // The hook fills the fields once, when the component is mounted. For another entrypoint it has
  // to be mounted anew, for instance by a different key.
  const { mode, values, argsText, ...input } = useRunInput(workflowId, entrypointId, params);
  const { issues, check } = useParamIssues(params, values);

  function start(event: FormEvent): void {
    // Without this the browser would submit the form itself and load the page again.
    event.preventDefault();
    // In raw mode check() is not even called, as the fields it looks at may lag behind the text
    // until the mode is switched back.
    if (isRunning || (mode === "form" && !check())) return;
    void run(parseArgs(argsText), entrypointId);
  }

  // noValidate turns off the browser's own checks, which leaves the messages to useParamIssues.
  return (
    <form className={styles.form} noValidate onSubmit={start}>
      {mode === "form" ? (
        params.length > 0 && (
          <ParamsForm
            params={params}
            values={values}
            issues={issues}
            onChange={input.setValue}
            onUploadFiles={uploadWorkflowFiles}
          />
        )
      ) : (
        <textarea
          className={styles.arguments}
          aria-label={td("runArguments")}
          placeholder={td("runArgumentsPlaceholder")}
          rows={2}
          value={argsText}
          onChange={(event) => input.setArgsText(event.target.value)}
        />
      )}
      <div className={styles.actions}>
        <Button type="submit" variant="primary" disabled={isRunning}>
          <Play aria-hidden />
          {t("run")}
        </Button>
        <Button variant="quiet" onClick={input.switchMode}>
          {mode === "form" ? t("rawMode") : t("formMode")}
        </Button>
      </div>
    </form>
  );
}
