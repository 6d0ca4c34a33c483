/** The parameters that an entrypoint declares: runs, forms and schedules all read these records. */
import { isRecord, tryParseJson } from "@orvanta/shared/json";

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

/** The kinds of fields that a form can have. */
export const PARAM_CONTROLS = [
  "text",
  "textarea",
  "radio",
  "select",
  "checkboxes",
  "date",
  "time",
  "datetime",
  "date-range",
] as const;

export type WorkflowParamControl = (typeof PARAM_CONTROLS)[number];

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

/** A parameter as authors write it: options and defaults may be plain texts, numbers and lists. */
export interface WrittenParamDefinition extends Omit<
  WorkflowParamDefinition,
  "defaultValue" | "options" | "accept"
> {
  defaultValue?: unknown;
  options?: readonly unknown[];
  accept?: readonly string[];
}

/** An option as a form takes it. */
export function readParamOption(option: unknown): WorkflowParamOption {
  return isRecord(option)
    ? { ...option, value: String(option["value"] ?? "") }
    : { value: String(option) };
}

/** The text that a default stands for. */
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

/** The value of an option whose flag comes again: files join the earlier ones, and any other text takes their place. */
export function addArgumentText(
  { type, multiple }: Pick<WorkflowParamDefinition, "type" | "multiple">,
  earlier: string,
  text: string,
): string {
  if (type !== "file" || multiple === false || earlier.trim() === "") return text;
  if (text.trim() === "") return earlier;
  return JSON.stringify([earlier, text].flatMap(readFileArguments));
}

/** References are given as JSON text, alone or as a list; any other text is a path. */
function readFileArguments(text: string): unknown[] {
  const value = /^\s*[{[]/.test(text) ? tryParseJson(text) : undefined;
  return [value ?? text].flat();
}

/**
 * Whether a run has to be told that a value was emptied, because it would take the default otherwise. There is no
 * empty number, and a boolean says "false".
 */
export function isEmptyValueTold(param: WorkflowParamDefinition): boolean {
  const { type, defaultValue = "" } = param;
  if (type === "boolean") return false;
  if (isMultiParam(param)) return !/^(\[\s*\])?$/.test(defaultValue.trim());
  return type !== "number" && defaultValue.trim() !== "";
}

export function readFlags({ flag, shortFlag }: WorkflowParamDefinition): string[] {
  return [flag, shortFlag].filter((text): text is string => !!text);
}

/** What a run takes for one of its options wherever it stands: a positional value can't be the same text. */
export function listRunFlags(params: readonly WorkflowParamDefinition[]): string[] {
  return params.filter(({ type }) => type !== "positional").flatMap(readFlags);
}

/**
 * Positional arguments have no names: where nothing is told of a parameter, its default keeps the place for those
 * behind it.
 */
export function fillPositionalArgs(
  params: readonly WorkflowParamDefinition[],
  texts: readonly (string | undefined)[],
): string[] {
  const end = texts.findLastIndex((text) => text !== undefined) + 1;
  return texts.slice(0, end).map((text, place) => text ?? params[place]!.defaultValue ?? "");
}

/** Joins the arguments of each option with the positional ones, which stand behind every flag. */
export function joinRunArgs(
  options: readonly (readonly string[])[],
  positionals: readonly string[],
): string[] {
  // The run takes a "true" or "false" behind a bare flag for the flag's own value.
  const endsWithFlag = options.findLast((args) => args.length > 0)?.length === 1;
  const isMistakable = endsWithFlag && /^(true|false)$/.test(positionals[0] ?? "");
  return [...options.flat(), ...(isMistakable ? ["true"] : []), ...positionals];
}
