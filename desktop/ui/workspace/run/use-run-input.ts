import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowParamResolveResult } from "orvanta";
import { useEffect, useState } from "react";
import {
  applyResolvedParamValuePatches,
  applyResolvedParamValuePatchesToArgs,
  argsToFormValues,
  argsToText,
  createDefaultFormValues,
  formValuesToArgs,
  parseArgs,
  type ParamFormValues,
} from "../../model/params/index.ts";
import { createWorkflowEntrypointScopeKey } from "../../model/projects/index.ts";
import { setWorkflowEntrypointArgsText, useDesktopStore } from "../../store/index.ts";

type Params = WorkflowParamDefinition[];

/** The arguments of a run as the user enters them: in a form, or as they would stand in a terminal. */
type RunInput =
  { inputMode: "form"; values: ParamFormValues } | { inputMode: "raw"; argsText: string };

/** What was entered is still there when the user comes back from another project. */
export function useRunInput(workflowId: string, entrypointId: string, params: Params) {
  const scope = createWorkflowEntrypointScopeKey(workflowId, "dev", entrypointId);
  const [input, setInput] = useState(() =>
    restoreInput(params, useDesktopStore.getState().workflowEntrypointArgsText[scope]),
  );
  const [isEdited, setIsEdited] = useState(false);
  const args = readArgs(params, input);
  const argsText = input.inputMode === "raw" ? input.argsText : argsToText(args);

  // What nobody has edited is not kept: it follows the defaults in the project's sources.
  useEffect(() => {
    if (isEdited) setWorkflowEntrypointArgsText(workflowId, "dev", entrypointId, argsText);
  }, [workflowId, entrypointId, isEdited, argsText]);

  function edit(change: (current: RunInput) => RunInput): void {
    setIsEdited(true);
    setInput(change);
  }

  return {
    inputMode: input.inputMode,
    args,
    argsText,
    values: readValues(params, input),
    /** It may come late, as a chosen file does: what was entered meanwhile stays. */
    setValue: (name: string, value: string) =>
      edit((current) => patchInput(params, current, { [name]: { value } })),
    setArgsText: (text: string) => edit(() => ({ inputMode: "raw", argsText: text })),
    applyResolved: (result: WorkflowParamResolveResult) =>
      setInput((current) => patchInput(params, current, result.params)),
    switchMode: () =>
      setInput((current) =>
        current.inputMode === "raw"
          ? { inputMode: "form", values: readValues(params, current) }
          : { inputMode: "raw", argsText: argsToText(readArgs(params, current)) },
      ),
  };
}

/** Arguments that the form has no fields for come back as the text that they were. */
function restoreInput(params: Params, argsText: string | undefined): RunInput {
  if (argsText === undefined) return { inputMode: "form", values: createDefaultFormValues(params) };
  const values = argsToFormValues(params, parseArgs(argsText));
  const isForm = argsToText(formValuesToArgs(params, values)) === argsText;
  return isForm ? { inputMode: "form", values } : { inputMode: "raw", argsText };
}

function readArgs(params: Params, input: RunInput): string[] {
  return input.inputMode === "raw"
    ? parseArgs(input.argsText)
    : formValuesToArgs(params, input.values);
}

function readValues(params: Params, input: RunInput): ParamFormValues {
  return input.inputMode === "raw"
    ? argsToFormValues(params, parseArgs(input.argsText))
    : input.values;
}

/** Changes single values; everything else stays as it was entered. */
function patchInput(
  params: Params,
  input: RunInput,
  patches: WorkflowParamResolveResult["params"],
): RunInput {
  const patched = applyResolvedParamValuePatches(params, readValues(params, input), patches);
  if (!patched.changed) return input;
  const { values, changedNames } = patched;
  if (input.inputMode === "form") return { inputMode: "form", values };
  const args = parseArgs(input.argsText);
  const next = applyResolvedParamValuePatchesToArgs(params, args, values, changedNames);
  return { inputMode: "raw", argsText: argsToText(next) };
}
