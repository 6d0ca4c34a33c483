import type { WorkflowParamControl, WrittenParamDefinition } from "@orvanta/shared/workflow-params";
import { WorkflowError } from "../../base/errors/index.ts";

/** Controls whose value is one text in a fixed format. */
const DATE_PARAM_CONTROLS = [
  "date",
  "time",
  "datetime",
  "date-range",
] as const satisfies WorkflowParamControl[];

export function isWorkflowDateParamControl(
  control: unknown,
): control is (typeof DATE_PARAM_CONTROLS)[number] {
  return DATE_PARAM_CONTROLS.some((known) => known === control);
}

/**
 * What is wrong with a parameter's declaration. `declares.options` tells that the source declares
 * options, even when a static reader can't tell their value.
 */
export function readWorkflowParamDefinitionError(
  param: WrittenParamDefinition,
  declares: { options?: boolean } = {},
): string | undefined {
  if (!isWorkflowDateParamControl(param.control)) return undefined;
  const subject = `Date parameter "${param.name}"`;
  if (param.type !== undefined && param.type !== "string") {
    return `${subject} must use type: "string".`;
  }
  if (param.panel === "quick") return `${subject} cannot use panel: "quick".`;
  if (param.options !== undefined || declares.options) return `${subject} cannot declare options.`;
  if (param.multiple === true) return `${subject} cannot use multiple: true.`;
  return undefined;
}

export function assertWorkflowParamDefinitions(
  params: readonly WrittenParamDefinition[] = [],
): void {
  for (const param of params) {
    const message = readWorkflowParamDefinitionError(param);
    if (message) throw new WorkflowError({ type: "input_validation", message });
  }
}
