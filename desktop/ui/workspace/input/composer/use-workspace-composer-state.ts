import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import {
  argsToFormValues,
  canFormHoldArgs,
  createDefaultFormValues,
  createParamsSignature,
  formValuesToArgs,
  formValuesToText,
  parseArgs,
  type ParamFormValues,
} from "../../../model/params/index.ts";

export type InputMode = "form" | "raw";

export interface WorkspaceComposerOptions {
  /** The lasting form of the input, which the caller keeps. Empty as long as nobody has entered anything. */
  argsText: string;
  onArgsTextChange(text: string): void;
  params: WorkflowParamDefinition[];
  workflowName?: string;
  target?: string;
  /** Takes the place of the values that are read from the text at first. */
  formValuesSeed?: ParamFormValues;
}

interface ComposerInput {
  inputMode: InputMode;
  formValues: ParamFormValues;
  auxiliaryOpen: boolean;
}

/** What is entered in a composer: in a form, or as the arguments that a run receives. */
export function useWorkspaceComposerState(options: WorkspaceComposerOptions) {
  const { argsText, onArgsTextChange, params, workflowName, target, formValuesSeed } = options;
  const paramsSignature = useMemo(
    () => createParamsSignature({ workflowName, target, params }),
    [workflowName, target, params],
  );
  const [state, setState] = useState(() => ({
    paramsSignature,
    ...readInput(params, argsText, formValuesSeed),
  }));
  // The project's sources have changed. What was entered stays, as far as there is a place for it.
  if (state.paramsSignature !== paramsSignature) {
    const input = readInput(params, argsText, formValuesSeed && state.formValues);
    const inputMode = state.inputMode === "raw" ? "raw" : input.inputMode;
    setState({ paramsSignature, ...input, inputMode });
  }

  // A chosen file arrives late: it is added to what has been entered until then.
  const latest = useRef({ params, onArgsTextChange, formValues: state.formValues });
  useLayoutEffect(() => {
    latest.current = { params, onArgsTextChange, formValues: state.formValues };
  });
  function change(part: Partial<ComposerInput>): void {
    if (part.formValues) latest.current.formValues = part.formValues;
    setState((current) => ({ ...current, ...part }));
  }

  const { inputMode, formValues, auxiliaryOpen } = state;
  const hasParams = params.length > 0;
  const isForm = inputMode === "form" && hasParams;
  return {
    args: isForm ? formValuesToArgs(params, formValues) : parseArgs(argsText),
    auxiliaryOpen,
    setAuxiliaryOpen: (isOpen: boolean) => change({ auxiliaryOpen: isOpen }),
    formValues,
    setFormValues: (values: ParamFormValues) => change({ formValues: values }),
    hasParams,
    inputMode,
    paramsSignature,
    /** Writes the text anew, which from then on says what the form says. Answers all values. */
    handleFormFieldChange(name: string, value: string): ParamFormValues {
      const values = { ...latest.current.formValues, [name]: value };
      change({ formValues: values });
      latest.current.onArgsTextChange(formValuesToText(latest.current.params, values));
      return values;
    },
    /** The text stays as it is; a form reads its values from it. */
    handleModeChange(mode: InputMode): void {
      const values = mode === "form" && argsToFormValues(params, parseArgs(argsText));
      change({ inputMode: mode, auxiliaryOpen: false, ...(values && { formValues: values }) });
    },
  };
}

/** Arguments that the form has no fields for come back as the text that they were. */
function readInput(
  params: WorkflowParamDefinition[],
  argsText: string,
  entered?: ParamFormValues,
): ComposerInput {
  const args = parseArgs(argsText);
  const canHold = entered !== undefined || params.length === 0 || canFormHoldArgs(params, args);
  return {
    inputMode: canHold ? "form" : "raw",
    formValues: entered
      ? { ...createDefaultFormValues(params), ...entered }
      : argsToFormValues(params, args),
    auxiliaryOpen: false,
  };
}
