import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useState } from "react";
import {
  argsToFormValues,
  createDefaultFormValues,
  formValuesToText,
  parseArgs,
} from "../params/index.ts";
import { createWorkflowEntrypointScopeKey } from "../projects/index.ts";
import { useDesktopStore } from "../store/index.ts";

/**
 * What the user enters for a run, in the form or as text. The store keeps the text, so that it is still
 * there when they come back from another project.
 */
export function useRunInput(
  workflowId: string,
  entrypointId: string,
  params: WorkflowParamDefinition[],
) {
  const scope = createWorkflowEntrypointScopeKey(workflowId, "dev", entrypointId);
  const stored = useDesktopStore((state) => state.workflowEntrypointArgsText[scope]);
  const [mode, setMode] = useState<"form" | "raw">("form");
  const [values, setValues] = useState(() =>
    stored === undefined
      ? createDefaultFormValues(params)
      : argsToFormValues(params, parseArgs(stored)),
  );
  const argsText = stored ?? formValuesToText(params, values);

  function setArgsText(text: string): void {
    useDesktopStore.setState(({ workflowEntrypointArgsText }) => ({
      workflowEntrypointArgsText: { ...workflowEntrypointArgsText, [scope]: text },
    }));
  }

  return {
    mode,
    values,
    argsText,
    setArgsText,
    setValue(name: string, value: string) {
      const next = { ...values, [name]: value };
      setValues(next);
      setArgsText(formValuesToText(params, next));
    },
    switchMode() {
      if (mode === "raw") setValues(argsToFormValues(params, parseArgs(argsText)));
      setMode(mode === "form" ? "raw" : "form");
    },
  };
}
