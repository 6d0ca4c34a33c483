import { listRunFlags, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowParamResolveResult } from "orvanta";
import { useEffect, useState } from "react";
import {
  applyResolvedParamValuePatches,
  applyResolvedParamValuePatchesToArgs,
  argsToFormValues,
  argsToText,
  isParamVisible,
  isQuickOptionParam,
  pickOtherFormValues,
  shouldResolveParamsOnInput,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import { addParamClipboardImage, uploadParamFiles, useDesktopStore } from "../../../store/index.ts";
import { useWorkspaceComposerState, type WorkspaceComposerOptions } from "../composer/index.ts";
import { useParamIssues } from "../params-form/index.ts";
import { useParamResolver, type ResolveParams, type ResolveTrigger } from "../resolver/index.ts";

interface ParamsInputOptions extends WorkspaceComposerOptions {
  /** Absent where the project has no code for it. */
  onResolveParams?: ResolveParams;
  /** Whether it is asked with each key. Unless told otherwise, one of the parameters says so. */
  resolveOnInput?: boolean;
  /** What the resolver is told that the user has written; the arguments without it. */
  readDraftText?(entered: EnteredParams): string;
  /** For an input of which the parameters are only a part, and which nobody types as arguments. */
  createArgs?(values: ParamFormValues): string[];
  /** The conversation that chosen files belong to. */
  conversationId?: string;
  /** Sends the input after all, once the files are there that it was to be sent with. */
  onReady(): void;
}

/** What the user has entered, by form or by hand. */
export interface EnteredParams {
  isForm: boolean;
  values: ParamFormValues;
  args: string[];
}

export function useParamsInput(options: ParamsInputOptions) {
  const { draft, onDraftChange, params, onResolveParams, createArgs, conversationId } = options;
  const { argsText } = draft;
  const composer = useWorkspaceComposerState(options);
  const { formValues, hasParams } = composer;
  const inputMode = createArgs ? "form" : composer.inputMode;
  const isForm = inputMode === "form" && hasParams;
  const args = createArgs?.(formValues) ?? composer.args;
  const values = inputMode === "raw" ? argsToFormValues(params, args) : formValues;
  const entered: EnteredParams = { isForm, values, args };

  /** `filled` are the values in it that the user hasn't typed. */
  const setArgsText = (text: string, filled?: ParamFormValues) =>
    onDraftChange(({ given }) => ({
      argsText: text,
      isTyped: true,
      given: { ...given, ...filled },
    }));

  function applyResolved(
    { params: patches }: WorkflowParamResolveResult,
    trigger: ResolveTrigger,
  ): boolean {
    // The first answer fills a form, but for what the user has entered by then.
    const isEntered = ({ name }: WorkflowParamDefinition) =>
      Object.hasOwn(composer.enteredValues, name);
    const open = trigger.kind === "init" ? params.filter((param) => !isEntered(param)) : params;
    const resolved = applyResolvedParamValuePatches(open, values, patches);
    if (!resolved.changed) return false;
    if (inputMode === "form") {
      composer.setFormValues(resolved.values);
      return true;
    }
    const { changedNames } = resolved;
    const next = applyResolvedParamValuePatchesToArgs(params, args, resolved.values, changedNames);
    // The user may be about to type the next one.
    setArgsText(
      argsToText(next) + (/\s$/.test(argsText) ? " " : ""),
      pickOtherFormValues(resolved.values, values),
    );
    return true;
  }

  const resolver = useParamResolver({
    args,
    draftText: options.readDraftText?.(entered) ?? argsText,
    inputMode,
    signature: composer.paramsSignature,
    resolveOnInput: options.resolveOnInput ?? shouldResolveParamsOnInput(params),
    files: useDesktopStore(({ fileEntries }) => onResolveParams && fileEntries),
    onResolveParams,
    onApplyResult: applyResolved,
  });
  const { states } = resolver;

  const isVisible = ({ name }: WorkflowParamDefinition) => isParamVisible(states, name);
  const auxiliary = params.filter((param) => param.panel === "auxiliary" && isVisible(param));
  const auxiliaryCount = auxiliary.length;
  const { auxiliaryOpen, setAuxiliaryOpen } = composer;
  // The resolver can take away what the user has open.
  useEffect(() => {
    if (auxiliaryOpen && auxiliaryCount === 0) setAuxiliaryOpen(false);
  });
  const quickParams = params.filter((param) => isQuickOptionParam(param) && isVisible(param));
  const [openQuickParam, setOpenQuickParam] = useState<string>();
  // Once it is back, it doesn't open by itself.
  if (openQuickParam !== undefined && !quickParams.some(({ name }) => name === openQuickParam)) {
    setOpenQuickParam(undefined);
  }
  // The other quick ones are drawn nowhere, so nobody could mend them.
  const shown = params.filter((param) => param.panel !== "quick" || isQuickOptionParam(param));
  const { issues, check, forget, isAwaitingFiles } = useParamIssues(shown, values, {
    states,
    flags: listRunFlags(params),
    onReady: options.onReady,
  });

  function changeParam(name: string, change: (value: string) => string): void {
    resolver.notifyParamChange(name);
    composer.handleFormFieldChange(name, change);
  }

  return {
    ...entered,
    params,
    composer,
    inputMode,
    /** As it is typed. */
    argsText,
    setArgsText,
    resolver,
    issues,
    check,
    isAwaitingFiles,
    /** What was told of the input before. */
    forgetIssues: forget,
    auxiliaryCount,
    quickParams,
    /** Of the advanced options and the quick ones, one at a time is open. */
    openQuickParam,
    openQuickOptions(name?: string): void {
      if (name !== undefined && !issues.canHide(auxiliary)) return;
      if (name !== undefined) setAuxiliaryOpen(false);
      setOpenQuickParam(name);
    },
    openAdvancedOptions(isOpen: boolean): void {
      if (!isOpen && !issues.canHide(auxiliary)) return;
      if (isOpen) setOpenQuickParam(undefined);
      setAuxiliaryOpen(isOpen);
    },
    changeParam,
    uploadFiles: (param: WorkflowParamDefinition) => uploadParamFiles(param, { conversationId }),
    addClipboardImage: (param: WorkflowParamDefinition) =>
      addParamClipboardImage(param, { conversationId }),
  };
}

export type ParamsInput = ReturnType<typeof useParamsInput>;
