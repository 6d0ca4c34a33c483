/** The form for the values of declared parameters: of runs, and of the questions that runs ask. */
export { useParamIssues } from "./param-issues.ts";
export { ParamsForm, type ParamsFormProps } from "./params-form.tsx";
