/** The values of a project's parameters, entered by the user and helped along by the project's own code. */
export { ParamsInputForm } from "./params-input-form.tsx";
export { ParamsInputOptions } from "./params-input-options.tsx";
export { useParamsInput, type EnteredParams, type ParamsInput } from "./use-params-input.ts";
