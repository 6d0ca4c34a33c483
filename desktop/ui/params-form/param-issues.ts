/*
 * Checks the form values before they are sent, first for required values that are missing and then
 * for dates that are not valid.
 */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import {
  readParamFormValue,
  validateDateParamValues,
  type ParamFormValues,
} from "../params/index.ts";

/** What keeps a form from being sent: a message for each parameter, by its name. */
export type ParamIssues = Record<string, string>;

export function findParamIssues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): ParamIssues {
  // Spaces alone count as missing. A boolean is exempt, however it stands.
  const missing = params.filter(
    ({ name, type, required }) =>
      required && type !== "boolean" && readParamFormValue(values, name).trim() === "",
  );
  // Later entries win: a date error replaces the "required" message of the same parameter.
  return Object.fromEntries([
    ...missing.map(({ name }) => [name, i18n.t("requiredField")]),
    ...validateDateParamValues(params, values).map(({ name, error }) => [name, error]),
  ]);
}
