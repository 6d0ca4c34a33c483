/** The parameters of a run in their three forms: the text that is typed, arguments, and form values. */
export { isMultiParam } from "@orvanta/shared/workflow-params";
export * from "./arg-text.ts";
export * from "./date-checks.ts";
export * from "./dates.ts";
export * from "./file-values.ts";
export * from "./form-values.ts";
export * from "./message-text.ts";
export * from "./multi-values.ts";
export * from "./remembered-values.ts";
export * from "./resolved-values.ts";
export * from "./submitted-values.ts";
