/*
 * Joins the input of one entrypoint to the button that starts its run. useEntrypointInput holds
 * the values and gives args, whether they come from the form or from typed text, and the composer
 * card shows whichever of the two is in use. The button and the fields send through the same start
 * function, which checks the input, remembers it for the card under the composer and hands args to
 * onRun. What became of the start is drawn below that card.
 */
import { Play } from "lucide-react";
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { ComposerFields } from "../../../kit/sheets/index.ts";
import { argsToText } from "../../../model/params/index.ts";
import { RawArgsTextarea, WorkspaceComposer } from "../composer/index.ts";
import { useEarlySend } from "../params-form/index.ts";
import { ParamsInputForm, ParamsInputOptions } from "../params-input/index.ts";
import { ResolverFailure, ResolverProgress } from "../resolver/index.ts";
import { SubmittedInputCard, type SubmittedInput } from "./submitted-input.tsx";
import { IssueList } from "./issue-list.tsx";
import {
  useEntrypointInput,
  type Entrypoint,
  type EntrypointOwner,
} from "./use-entrypoint-input.ts";

interface RunWorkspaceInputProps extends EntrypointOwner {
  entrypoint: Entrypoint;
  /** Starting it is what most people do next. */
  isMain?: boolean;
  /** A run of this entrypoint is being started. */
  loading?: boolean;
  disabled?: boolean;
  onRun(args: string[]): void;
  /** What became of the last start. The input that it was given stands above it. */
  resultSlot?: ReactNode;
}

const ARGUMENTS_EXAMPLE = '--message "hello" --debug';

/** Takes the arguments of a run, and starts it. */
export function RunWorkspaceInput(props: RunWorkspaceInputProps) {
  const { entrypoint, loading = false, disabled, onRun, resultSlot } = props;
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  // start can be handed over here because function declarations are hoisted. It must not be called
  // before the constants below are set, since it reads canStart and early.
  const input = useEntrypointInput(props, entrypoint, start);
  const { params, composer, resolver, issues, quickParams, inputMode, isForm, args } = input;
  // The input as it was at the last start, so that later edits don't change what the card shows.
  const [submitted, setSubmitted] = useState<SubmittedInput>();
  const advancedToggle = useRef<HTMLButtonElement>(null);
  const { paramsSignature } = composer;
  const [triedSignature, setTriedSignature] = useState(paramsSignature);
  // What was said of the last try was said of other parameters.
  if (triedSignature !== paramsSignature) {
    // Without this the signatures would still differ at the next render, and React would never
    // come to rest.
    setTriedSignature(paramsSignature);
    setSubmitted(undefined);
    input.forgetIssues();
  }
  const isLocked = disabled || loading;
  // Loading of the resolver is left out on purpose of this condition: the button stays live
  // meanwhile, and start hands such a press to early instead of running at once.
  const canStart = !isLocked && resolver.error === undefined;
  const early = useEarlySend(argsToText(args), resolver.loading, start);
  // Shows the button as busy for a start that is wanted but still waits, be it for the resolver or
  // for files.
  const isWanted = early.isWanted || input.isAwaitingFiles;

  function start(): void {
    // The fields call start without going through the button, so its disabled state alone would
    // not hold them back.
    if (!canStart) return;
    if (resolver.loading) return early.sendWhenReady();
    // When the check fails, nothing is remembered and onRun is not called, so the card keeps the
    // input of the start before.
    if (!input.check()) return;
    // A form is remembered by its values, with a text made from args; typed input by the text
    // exactly as it was typed.
    setSubmitted(
      isForm
        ? { inputMode, args, rawText: argsToText(args), formValues: input.values }
        : { inputMode, args, rawText: input.argsText },
    );
    onRun(args);
  }

  // A remembered input is not enough for the card to show: a run must be starting, or a result
  // must be there for it to stand above.
  return (
    <>
      <WorkspaceComposer
        ariaLabel={entrypoint.title}
        inputMode={inputMode}
        hasParams={composer.hasParams}
        onModeChange={composer.handleModeChange}
        body={
          <ComposerFields>
            {isForm ? (
              <ParamsInputForm
                input={input}
                disabled={isLocked}
                advancedToggleRef={advancedToggle}
                onSubmit={start}
              />
            ) : (
              <label>
                <RawArgsTextarea
                  ariaLabel={td("runArguments")}
                  placeholder={ARGUMENTS_EXAMPLE}
                  value={input.argsText}
                  disabled={isLocked}
                  onChange={input.setArgsText}
                  onSubmit={start}
                />
              </label>
            )}
            <IssueList params={isForm ? quickParams : params} issues={issues} />
            <ResolverFailure resolver={resolver} />
          </ComposerFields>
        }
        rawArgs={args}
        footerLeadingAction={
          <ParamsInputOptions
            input={input}
            disabled={isLocked}
            advancedToggleRef={advancedToggle}
          />
        }
        footerStatus={<ResolverProgress resolver={resolver} />}
        footerAction={
          <Button
            variant={props.isMain ? "primary" : "default"}
            title={t("run")}
            isBusy={loading || isWanted}
            disabled={!canStart}
            onClick={start}
          >
            {!loading && !isWanted && <Play />}
            {t("run")}
          </Button>
        }
      />
      {submitted && (loading || resultSlot) && (
        <SubmittedInputCard params={params} submitted={submitted} />
      )}
      {resultSlot}
    </>
  );
}
