/** Whether the days and times of a form can be sent, and what to tell the user when not. */
import { i18n } from "@orvanta/shared/i18n";
import {
  DATETIME_FORMAT,
  DATE_FORMAT,
  parseDateRange,
  parseExactDate,
  TIME_FORMAT,
  type WorkflowParamControl,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";
import { readParamFormValue, type ParamFormValues } from "./form-values.ts";
import { isParamVisible, type ParamResolverStates } from "./resolved-values.ts";

export type DateParamControl = Extract<
  WorkflowParamControl,
  "date" | "time" | "datetime" | "date-range"
>;

export interface DateParamIssue {
  name: string;
  label: string;
  error: string;
}

export function isDateParamControl(control: string | undefined): control is DateParamControl {
  return ["date", "time", "datetime", "date-range"].includes(control ?? "");
}

/** The message to show, or nothing for a valid value. */
export function validateDateParamValue(
  control: DateParamControl,
  text: string,
  required = false,
): string | undefined {
  if (text === "") return required ? i18n.t("requiredField") : undefined;
  switch (control) {
    case "date":
      return parseExactDate(text, DATE_FORMAT) ? undefined : i18n.t("dateFormatInvalid");
    case "time":
      return parseExactDate(text, TIME_FORMAT) ? undefined : i18n.t("timeFormatInvalid");
    case "datetime":
      return parseExactDate(text, DATETIME_FORMAT) ? undefined : i18n.t("datetimeFormatInvalid");
    default: {
      const range = parseDateRange(text);
      if (!range) return i18n.t("dateRangeFormatInvalid");
      return range.to < range.from ? i18n.t("endDateBeforeStartDate") : undefined;
    }
  }
}

/** A form with an issue is not sent. Parameters that the resolver hides are not looked at. */
export function validateDateParamValues(
  params: WorkflowParamDefinition[] = [],
  values: ParamFormValues,
  states: ParamResolverStates = {},
): DateParamIssue[] {
  return params.flatMap(({ name, label, control, required }) => {
    if (!isDateParamControl(control) || !isParamVisible(states, name)) return [];
    const value = readParamFormValue(values, name);
    const error = validateDateParamValue(control, value, required === true);
    return error === undefined ? [] : [{ name, label: label?.trim() || name, error }];
  });
}
