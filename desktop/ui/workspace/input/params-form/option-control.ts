import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";

/** More choices than these open in a list instead of standing side by side. */
const MAX_OPEN_CHOICES = 4;

/** How the user chooses; absent for a parameter without choices, "none" where there is nothing to choose from. */
export function resolveOptionControl(
  param: WorkflowParamDefinition,
): "checkboxes" | "radio" | "select" | "none" | undefined {
  const { control, options } = param;
  const isChoice = control === "select" || control === "radio" || control === "checkboxes";
  if (!options && !isChoice) return undefined;
  if (!options?.length) return "none";
  if (isMultiParam(param)) return "checkboxes";
  if (control === "text" || control === "textarea") return undefined;
  if (control === "radio" || control === "select") return control;
  return options.length <= MAX_OPEN_CHOICES ? "radio" : "select";
}
