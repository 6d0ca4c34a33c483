/*
 * Takes the arguments of one entrypoint, either field by field or as raw text, and starts a run
 * with them. `useRunInput` holds both forms of the input, and the resolver reads them and writes
 * its results back through `applyResolved`. The issues are worked out from the values together
 * with the resolver's states. An edit is first announced to the resolver and then stored. A submit
 * gets through only when the selected run isn't running, the resolver has settled and the check
 * passes.
 */
import { Play, X } from "lucide-react";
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
import { Button, InlineToggle, submitOnEnter } from "../../kit/controls/index.ts";
import { ComposerCard, ComposerFields, ComposerText } from "../../kit/sheets/index.ts";
import {
  cancelWorkflowRun,
  resolveParams,
  run,
  uploadWorkflowFiles,
  useDesktopStore,
} from "../../store/index.ts";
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
  // Only the selected run counts. While it is running its id replaces the run button with one that
  // cancels it; a run in any other status leaves this undefined.
  const runningId = useDesktopStore(({ selectedRun }) =>
    selectedRun?.status === "running" ? selectedRun.runId : undefined,
  );
  const isAsked = useDesktopStore((state) => state.selectedRun?.status === "waiting_for_input");
  const input = useRunInput(workflowId, entrypointId, params);
  const { inputMode, args, argsText, values } = input;
  // The hook is called even when the entrypoint has no enabled resolver, because React needs the
  // same hooks in each render. In that case it merely gets no function to resolve with.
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
  // For changes that can't be pinned to one parameter: typing in the raw text and switching the
  // mode. A change to a single field goes to `notifyParamChange` with its name instead, and
  // doesn't depend on this test of the parameters.
  const notifyInputChange = () => {
    if (shouldResolveParamsOnInput(params)) resolver.notifyInputChange();
  };

  // Without `preventDefault` the browser would submit the form itself and leave the page. The
  // conditions are tested here as well as on the button, since a submit can also come from the
  // keyboard. `check` stands last, so it isn't called while a run is going on or the resolver is
  // still at work.
  function start(event: FormEvent): void {
    event.preventDefault();
    if (!runningId && resolver.isSettled && check()) void run(args, entrypointId);
  }

  return (
    <ComposerCard
      onSubmit={start}
      footer={
        <>
          <InlineToggle
            value={inputMode}
            left={t("formMode")}
            right={t("rawMode")}
            onChange={(mode) => {
              // `switchMode` isn't told which mode to take, so a press on the mode that is already
              // chosen has to end here, before the resolver is notified or the mode switched.
              if (mode === inputMode) return;
              notifyInputChange();
              input.switchMode();
            }}
          />
          {runningId ? (
            <Button title={t("cancelActiveRun")} onClick={() => cancelWorkflowRun(runningId)}>
              <X />
              {t("cancel")}
            </Button>
          ) : (
            <Button
              type="submit"
              // While a run asks, its answer is what most people do next.
              variant={isAsked ? "soft" : "primary"}
              disabled={!resolver.isSettled}
            >
              <Play />
              {t("run")}
            </Button>
          )}
        </>
      }
    >
      {inputMode === "form" ? (
        <ComposerFields>
          <ParamsForm
            params={params}
            values={values}
            issues={issues}
            states={resolver.states}
            onChange={(name, value) => {
              // The resolver learns which parameter changed, which the new value alone wouldn't
              // tell it.
              resolver.notifyParamChange(name);
              input.setValue(name, value);
            }}
            onUploadFiles={uploadWorkflowFiles}
          />
          <ResolverStatus resolver={resolver} />
        </ComposerFields>
      ) : (
        <>
          <ComposerText
            className={styles.arguments}
            aria-label={td("runArguments")}
            placeholder={td("runArgumentsPlaceholder")}
            value={argsText}
            onChange={(event) => {
              notifyInputChange();
              input.setArgsText(event.target.value);
            }}
            onKeyDown={submitOnEnter}
          />
          <ComposerFields>
            {params.map(({ name, label }) =>
              issues[name] ? (
                <p key={name} className={styles.issue}>
                  {label ?? name}: {issues[name]}
                </p>
              ) : undefined,
            )}
            <ResolverStatus resolver={resolver} />
          </ComposerFields>
        </>
      )}
    </ComposerCard>
  );
}
