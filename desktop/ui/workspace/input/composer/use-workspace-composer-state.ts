import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useMemo, useState } from "react";
import {
  changeParamFormValue,
  canFormHoldArgs,
  createDefaultFormValues,
  createParamsSignature,
  formValuesToArgs,
  formValuesToText,
  parseArgs,
  pickOtherFormValues,
  readExplicitArgsFormValues,
  type ParamFormValues,
  type ParamsDraft,
} from "../../../model/params/index.ts";

export type InputMode = "form" | "raw";

export interface WorkspaceComposerOptions {
  draft: ParamsDraft;
  /** Also called when the view is gone: a chosen file joins what has been entered by then. */
  onDraftChange(change: (draft: ParamsDraft) => ParamsDraft): void;
  params: WorkflowParamDefinition[];
  /** All that the arguments tell of, where `params` are only those that have a field. */
  declaredParams?: WorkflowParamDefinition[];
  workflowName?: string;
  target?: string;
  /** What a form shows that nobody has edited; the defaults without them. */
  startValues?: ParamFormValues;
}

/** What the fields show, and what of it nobody has entered. */
interface FormState {
  values: ParamFormValues;
  given: ParamFormValues;
}

/** What is entered in a composer: in a form, or as the arguments that a run receives. */
export function useWorkspaceComposerState(options: WorkspaceComposerOptions) {
  const { draft, onDraftChange, params, workflowName, target, startValues } = options;
  const { declaredParams = params } = options;
  const paramsSignature = useMemo(
    () => createParamsSignature({ workflowName, target, params }),
    [workflowName, target, params],
  );
  const [auxiliaryOpen, setAuxiliaryOpen] = useState(false);

  function readForm({ argsText, form, given = {} }: ParamsDraft): FormState {
    if (form?.signature === paramsSignature) return { values: form.values, given };
    const defaults = createDefaultFormValues(params);
    if (form || argsText === "") {
      const untouched = startValues ?? defaults;
      // Once the parameters are others, what nobody has entered follows them.
      const entered = form && pickOtherFormValues(form.values, given);
      return { values: { ...untouched, ...entered }, given: untouched };
    }
    const told = readExplicitArgsFormValues(declaredParams, parseArgs(argsText));
    const values = { ...defaults, ...told };
    return { values, given: pickOtherFormValues(values, pickOtherFormValues(told, given)) };
  }

  /** The text is written anew, and says from then on what the form says. */
  function writeForm(
    { values, given }: FormState,
    argsText = formValuesToText(params, values),
  ): ParamsDraft {
    return { argsText, form: { signature: paramsSignature, values }, given };
  }

  const { argsText, isTyped } = draft;
  const hasParams = params.length > 0;
  const { values: formValues, given } = readForm(draft);
  const enteredValues = pickOtherFormValues(formValues, given);
  // Typed arguments that the form has no fields for come back as the text that they were. What was entered in a form
  // stays with it, and a value whose parameter is gone goes nowhere.
  const canHold = draft.form !== undefined || canFormHoldArgs(params, parseArgs(argsText));
  const inputMode: InputMode = hasParams && (isTyped || !canHold) ? "raw" : "form";
  return {
    args:
      inputMode === "form" && hasParams
        ? formValuesToArgs(params, formValues)
        : parseArgs(argsText),
    auxiliaryOpen,
    setAuxiliaryOpen,
    formValues,
    /** Those that the user has entered. */
    enteredValues,
    /** For values that the user hasn't entered. */
    setFormValues(next: ParamFormValues): void {
      onDraftChange((current) => {
        const { values, given } = readForm(current);
        const form = { values: next, given: { ...given, ...pickOtherFormValues(next, values) } };
        // What nobody has edited is not written down: it follows the defaults in the project's sources.
        return writeForm(form, current.argsText === "" ? "" : undefined);
      });
    },
    hasParams,
    inputMode,
    paramsSignature,
    handleFormFieldChange(name: string, change: (value: string) => string): void {
      onDraftChange((current) => {
        const { values, given } = readForm(current);
        return writeForm({ values: changeParamFormValue(values, name, change), given });
      });
    },
    /** The text stays as it is, unless it speaks of other parameters; a form reads its values from it. */
    handleModeChange(mode: InputMode): void {
      setAuxiliaryOpen(false);
      onDraftChange((current) => {
        const { argsText, form, given } = current;
        if (mode === "form") return writeForm(readForm({ argsText, given }), argsText);
        const isOutdated = argsText !== "" && form && form.signature !== paramsSignature;
        const told = isOutdated ? writeForm(readForm(current)) : current;
        return { argsText: told.argsText, isTyped: true, given: told.given };
      });
    },
  };
}
