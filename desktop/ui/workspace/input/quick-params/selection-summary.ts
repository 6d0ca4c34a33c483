import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { readMultiParamValues } from "../../../model/params/index.ts";

interface SummaryLabels {
  noOptions: string;
  none: string;
  selectedCount(count: number): string;
}

/** What is chosen, in a few words. Also what is not offered any more is named. */
export function formatSelectionSummary(
  param: WorkflowParamDefinition,
  value: string,
  labels: SummaryLabels,
): string {
  const { options = [] } = param;
  if (options.length === 0) return labels.noOptions;
  const chosen = isMultiParam(param) ? readMultiParamValues(value) : [value];
  if (chosen.length > 1) return labels.selectedCount(chosen.length);
  const [only = ""] = chosen;
  return options.find((option) => option.value === only)?.label || only || labels.none;
}
