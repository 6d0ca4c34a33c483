/** The form for the values of declared parameters: of runs, and of the questions that runs ask. */
export { useParamIssues, type ParamIssues } from "./param-issues.ts";
export { ParamsForm } from "./params-form.tsx";
export { useEarlySend } from "./use-early-send.ts";
