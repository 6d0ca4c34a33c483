import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowParamResolveResult } from "orvanta";
import { useEffect, useState } from "react";
import {
  applyResolvedParamValuePatches,
  applyResolvedParamValuePatchesToArgs,
  argsToFormValues,
  argsToText,
  formValuesToText,
  isQuickOptionParam,
  parseArgs,
  readExplicitArgsFormValues,
  shouldResolveParamsOnInput,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import { useWorkspaceComposerState, type WorkspaceComposerOptions } from "../composer/index.ts";
import { useParamIssues } from "../params-form/index.ts";
import { useParamResolver, type ResolveParams, type ResolveTrigger } from "../resolver/index.ts";

export interface ParamsInputOptions extends WorkspaceComposerOptions {
  /** Absent where the project has no code for it. */
  onResolveParams?: ResolveParams;
  /** What the resolver is told that the user has typed; the arguments without it. */
  draftText?: string;
  /** For an input of which the parameters are only a part, and which nobody types as arguments. */
  createArgs?(values: ParamFormValues): string[];
  /** Told of every change of the values, also of those that the resolver makes. */
  onValuesChange?(values: ParamFormValues): void;
}

export function useParamsInput(options: ParamsInputOptions) {
  const { params, argsText, onArgsTextChange, draftText = argsText, onResolveParams } = options;
  const { createArgs, onValuesChange } = options;
  const composer = useWorkspaceComposerState(options);
  const { inputMode, formValues } = composer;
  const isRaw = inputMode === "raw" && !createArgs;
  const args = createArgs?.(formValues) ?? composer.args;
  const values = isRaw ? argsToFormValues(params, args) : formValues;

  function applyResolved(
    { params: patches }: WorkflowParamResolveResult,
    trigger: ResolveTrigger,
  ): boolean {
    // The first answer fills a form. Where the user comes back to one, what they have entered stays.
    const entered =
      trigger.kind === "init" ? readExplicitArgsFormValues(params, parseArgs(argsText)) : {};
    const open = params.filter(({ name }) => !Object.hasOwn(entered, name));
    const resolved = applyResolvedParamValuePatches(open, values, patches);
    if (!resolved.changed) return false;
    composer.setFormValues(resolved.values);
    if (isRaw) {
      const { changedNames } = resolved;
      onArgsTextChange(
        argsToText(
          applyResolvedParamValuePatchesToArgs(params, args, resolved.values, changedNames),
        ),
      );
    } else if (argsText !== "") {
      // What nobody has edited is not kept: it follows the defaults in the project's sources.
      onArgsTextChange(formValuesToText(params, resolved.values));
    }
    onValuesChange?.(resolved.values);
    return true;
  }

  const resolver = useParamResolver({
    args,
    draftText,
    inputMode: isRaw ? "raw" : "form",
    signature: composer.paramsSignature,
    resolveOnInput: shouldResolveParamsOnInput(params),
    onResolveParams,
    onApplyResult: applyResolved,
  });
  const { states } = resolver;

  const isVisible = ({ name }: WorkflowParamDefinition) => states[name]?.visible !== false;
  const auxiliaryCount = params.filter(
    (param) => param.panel === "auxiliary" && isVisible(param),
  ).length;
  const { auxiliaryOpen, setAuxiliaryOpen } = composer;
  // The resolver can take away what the user has open.
  useEffect(() => {
    if (auxiliaryOpen && auxiliaryCount === 0) setAuxiliaryOpen(false);
  });
  const quickParams = params.filter((param) => isQuickOptionParam(param) && isVisible(param));
  // The other quick ones are drawn nowhere, so nobody could mend them.
  const shown = params.filter((param) => param.panel !== "quick" || isQuickOptionParam(param));
  const { issues, check, forget } = useParamIssues(shown, values, states);

  const [openQuickParam, setOpenQuickParam] = useState<string>();
  return {
    params,
    composer,
    /** What a run gets. */
    args,
    /** The same by parameter, however it was entered. */
    values,
    resolver,
    issues,
    check,
    /** What was told of the input before. */
    forgetIssues: forget,
    auxiliaryCount,
    quickParams,
    /** Of the advanced options and the quick ones, one at a time is open. */
    openQuickParam,
    openQuickOptions(name?: string): void {
      if (name !== undefined) setAuxiliaryOpen(false);
      setOpenQuickParam(name);
    },
    openAdvancedOptions(isOpen: boolean): void {
      if (isOpen) setOpenQuickParam(undefined);
      setAuxiliaryOpen(isOpen);
    },
    changeParam(name: string, value: string): void {
      resolver.notifyParamChange(name);
      const changed = composer.handleFormFieldChange(name, value);
      onValuesChange?.(changed);
    },
  };
}

export type ParamsInput = ReturnType<typeof useParamsInput>;
