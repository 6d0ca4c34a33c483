/** The parameters that an entrypoint declares: runs, forms and schedules all read these records. */
export {
  DATE_FORMAT,
  DATETIME_FORMAT,
  parseDateParts,
  parseDateRange,
  parseDateTimeParts,
  parseExactDate,
  parseTimeParts,
  TIME_FORMAT,
} from "./days-and-times.ts";

export type WorkflowParamType = "string" | "number" | "boolean" | "positional" | "file";

export type WorkflowParamControl =
  | "text"
  | "textarea"
  | "radio"
  | "select"
  | "checkboxes"
  | "date"
  | "time"
  | "datetime"
  | "date-range";

export interface WorkflowParamOption {
  value: string;
  label?: string;
  description?: string;
}

/** A declared parameter of a run. */
export interface WorkflowParamDefinition {
  name: string;
  label?: string;
  flag?: string;
  shortFlag?: string;
  /** Absent means "string". */
  type?: WorkflowParamType;
  required?: boolean;
  description?: string;
  /** For a parameter with several values: the JSON text of a list. */
  defaultValue?: string;
  multiple?: boolean;
  control?: WorkflowParamControl;
  panel?: "main" | "auxiliary" | "quick";
  resolveOnInput?: boolean;
  options?: WorkflowParamOption[];
  accept?: string[];
  format?: "json";
}

/** The text that a default stands for: authors write lists and numbers, too. */
export function formatParamDefault(value: unknown): string | undefined {
  if (value === undefined || value === null) return undefined;
  return typeof value === "string" ? value : JSON.stringify(value);
}

/** Whether the parameter's value is a list. A file parameter keeps its references in one value. */
export function isMultiParam(
  param: Pick<WorkflowParamDefinition, "type" | "multiple" | "control">,
): boolean {
  return param.type !== "file" && (param.multiple === true || param.control === "checkboxes");
}
