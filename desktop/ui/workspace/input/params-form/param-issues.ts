import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useState } from "react";
import { flushSync } from "react-dom";
import {
  readParamFormValue,
  validateDateParamValues,
  type ParamFormValues,
  type ParamResolverStates,
} from "../../../model/params/index.ts";

/** What keeps a form from being sent: a message for each parameter, by its name. */
export type ParamIssues = Record<string, string>;

/** What the user can't see keeps no form from being sent. */
function findParamIssues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  states: ParamResolverStates = {},
): ParamIssues {
  const missing = params.filter(
    ({ name, type, required }) =>
      required &&
      type !== "boolean" &&
      states[name]?.visible !== false &&
      readParamFormValue(values, name).trim() === "",
  );
  return Object.fromEntries([
    ...missing.map(({ name }) => [name, i18n.t("requiredField")]),
    ...validateDateParamValues(params, values, states).map(({ name, error }) => [name, error]),
  ]);
}

/** The issues are told once the user has tried to send the form, and each until it is mended. */
export function useParamIssues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  states?: ParamResolverStates,
) {
  const [isTold, setIsTold] = useState(false);
  const issues = findParamIssues(params, values, states);
  return {
    issues: isTold ? issues : {},
    /** Whether the form can be sent. */
    check(): boolean {
      // Told anew at each try, they lead the user to the first of them again.
      flushSync(() => setIsTold(false));
      setIsTold(true);
      return Object.keys(issues).length === 0;
    },
    /** For a form that was sent and begins again. */
    forget: () => setIsTold(false),
  };
}
