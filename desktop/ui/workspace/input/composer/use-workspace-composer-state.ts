import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useMemo, useState } from "react";
import {
  argsToFormValues,
  changeParamFormValue,
  canFormHoldArgs,
  createParamsSignature,
  formValuesToArgs,
  formValuesToText,
  parseArgs,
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

/** What is entered in a composer: in a form, or as the arguments that a run receives. */
export function useWorkspaceComposerState(options: WorkspaceComposerOptions) {
  const { draft, onDraftChange, params, workflowName, target, startValues } = options;
  const paramsSignature = useMemo(
    () => createParamsSignature({ workflowName, target, params }),
    [workflowName, target, params],
  );
  const [auxiliaryOpen, setAuxiliaryOpen] = useState(false);
  const isFilled = ({ form }: ParamsDraft) => form?.signature === paramsSignature;

  function readValues(current: ParamsDraft): ParamFormValues {
    if (isFilled(current)) return current.form!.values;
    if (current.argsText === "" && startValues) return startValues;
    return argsToFormValues(params, parseArgs(current.argsText));
  }

  /** The text is written anew, and says from then on what the form says. */
  function changeForm(change: (values: ParamFormValues) => ParamFormValues): void {
    onDraftChange((current) => {
      const values = change(readValues(current));
      const argsText = formValuesToText(params, values);
      return { argsText, form: { signature: paramsSignature, values } };
    });
  }

  const { argsText, isTyped } = draft;
  const hasParams = params.length > 0;
  // Arguments that the form has no fields for come back as the text that they were.
  const canHold = isFilled(draft) || canFormHoldArgs(params, parseArgs(argsText));
  const inputMode: InputMode = hasParams && (isTyped || !canHold) ? "raw" : "form";
  const formValues = readValues(draft);
  return {
    args:
      inputMode === "form" && hasParams
        ? formValuesToArgs(params, formValues)
        : parseArgs(argsText),
    auxiliaryOpen,
    setAuxiliaryOpen,
    formValues,
    /** What nobody has edited is not written down: it follows the defaults in the project's sources. */
    setFormValues(values: ParamFormValues): void {
      if (argsText !== "") changeForm(() => values);
      else onDraftChange(() => ({ argsText, form: { signature: paramsSignature, values } }));
    },
    hasParams,
    inputMode,
    paramsSignature,
    handleFormFieldChange(name: string, change: (value: string) => string): void {
      changeForm((values) => changeParamFormValue(values, name, change));
    },
    /** The text stays as it is; a form reads its values from it. */
    handleModeChange(mode: InputMode): void {
      setAuxiliaryOpen(false);
      const values = readValues({ argsText });
      onDraftChange(() =>
        mode === "raw"
          ? { argsText, isTyped: true }
          : { argsText, form: { signature: paramsSignature, values } },
      );
    },
  };
}
