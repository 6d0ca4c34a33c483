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
  const paramsSignature = useMemo(
    () => createParamsSignature({ workflowName, target, params }),
    [workflowName, target, params],
  );
  const [auxiliaryOpen, setAuxiliaryOpen] = useState(false);
  const isFilled = ({ form }: ParamsDraft) => form?.signature === paramsSignature;

  function readForm(current: ParamsDraft): FormState {
    const { argsText, form, given = {} } = current;
    if (isFilled(current)) return { values: form!.values, given };
    const defaults = createDefaultFormValues(params);
    const untouched = startValues ?? defaults;
    if (argsText === "") return { values: untouched, given: untouched };
    const told = readExplicitArgsFormValues(params, parseArgs(argsText));
    const entered = pickOtherFormValues(told, given);
    // Once the parameters are others, what nobody has entered follows them.
    const values = { ...defaults, ...(form ? entered : told) };
    return { values, given: pickOtherFormValues(values, entered) };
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
  // Arguments that the form has no fields for come back as the text that they were.
  const canHold = isFilled(draft) || canFormHoldArgs(params, parseArgs(argsText));
  const inputMode: InputMode = hasParams && (isTyped || !canHold) ? "raw" : "form";
  const { values: formValues, given } = readForm(draft);
  return {
    args:
      inputMode === "form" && hasParams
        ? formValuesToArgs(params, formValues)
        : parseArgs(argsText),
    auxiliaryOpen,
    setAuxiliaryOpen,
    formValues,
    /** Those that the user has entered. */
    enteredValues: pickOtherFormValues(formValues, given),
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
    /** The text stays as it is; a form reads its values from it. */
    handleModeChange(mode: InputMode): void {
      setAuxiliaryOpen(false);
      onDraftChange(({ argsText, given }) =>
        mode === "raw"
          ? { argsText, isTyped: true, given }
          : writeForm(readForm({ argsText, given }), argsText),
      );
    },
  };
}
