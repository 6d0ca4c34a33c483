import { Play } from "lucide-react";
import type { WorkflowProjectStructure } from "orvanta";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { shouldResolveParamsOnInput } from "../../model/params/index.ts";
import {
  ParamsForm,
  ResolverStatus,
  useParamIssues,
  useParamResolver,
} from "../input/params-form/index.ts";
import { resolveParams, run, uploadWorkflowFiles, useDesktopStore } from "../../store/index.ts";
import { Button, submitOnEnter } from "../../kit/widgets/index.ts";
import styles from "./run-view.module.css";
import { useRunInput } from "./use-run-input.ts";

interface EntrypointFormProps {
  workflowId: string;
  entrypoint: NonNullable<WorkflowProjectStructure["entrypoints"]>[number];
}

/** Takes the arguments of a run, and starts it. */
export function EntrypointForm({ workflowId, entrypoint }: EntrypointFormProps) {
  const { id: entrypointId, params = [], paramResolver } = entrypoint;
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const isRunning = useDesktopStore((state) => state.selectedRun?.status === "running");
  const input = useRunInput(workflowId, entrypointId, params);
  const { inputMode, args, argsText, values } = input;
  const resolver = useParamResolver({
    args,
    draftText: argsText,
    inputMode,
    onResolveParams: paramResolver?.enabled
      ? (request) => resolveParams({ entrypointId, ...request })
      : undefined,
    onApplyResult: input.applyResolved,
  });
  const { issues, check } = useParamIssues(params, values, resolver.states);
  const notifyInputChange = () => {
    if (shouldResolveParamsOnInput(params)) resolver.notifyInputChange();
  };
  const isReady = !isRunning && resolver.isSettled;

  function start(event: FormEvent): void {
    event.preventDefault();
    if (isReady && check()) void run(args, entrypointId);
  }

  return (
    <form className={styles.form} noValidate onSubmit={start}>
      {inputMode === "form" ? (
        <ParamsForm
          params={params}
          values={values}
          issues={issues}
          states={resolver.states}
          onChange={(name, value) => {
            resolver.notifyParamChange(name);
            input.setValue(name, value);
          }}
          onUploadFiles={uploadWorkflowFiles}
        />
      ) : (
        <>
          <textarea
            className={styles.arguments}
            aria-label={td("runArguments")}
            placeholder={td("runArgumentsPlaceholder")}
            rows={2}
            value={argsText}
            onChange={(event) => {
              notifyInputChange();
              input.setArgsText(event.target.value);
            }}
            onKeyDown={submitOnEnter}
          />
          {params.map(({ name, label }) =>
            issues[name] ? (
              <p key={name} className={styles.issue}>
                {label ?? name}: {issues[name]}
              </p>
            ) : undefined,
          )}
        </>
      )}
      <ResolverStatus resolver={resolver} />
      <div className={styles.actions}>
        <Button type="submit" variant="primary" disabled={!isReady}>
          <Play aria-hidden />
          {t("run")}
        </Button>
        <Button
          variant="quiet"
          onClick={() => {
            notifyInputChange();
            input.switchMode();
          }}
        >
          {inputMode === "form" ? t("rawMode") : t("formMode")}
        </Button>
      </div>
    </form>
  );
}
