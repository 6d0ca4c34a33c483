/** The values of a parameter form, and the arguments of a run that say the same. */
import {
  addArgumentText,
  fillPositionalArgs,
  isEmptyValueTold,
  isMultiParam,
  joinRunArgs,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";
import { argsToText } from "./arg-text.ts";
import { groupArgs } from "./arg-groups.ts";
import {
  normalizeMultiParamValue,
  readMultiParamValues,
  writeMultiParamValues,
} from "./multi-values.ts";

/**
 * One text for each parameter name; an absent one counts as empty. A boolean is "true", "false" or
 * empty; several values and file references are the JSON text of a list.
 */
export type ParamFormValues = Record<string, string>;

export function readParamFormValue(values: ParamFormValues, name: string): string {
  return Object.hasOwn(values, name) ? (values[name] ?? "") : "";
}

export function changeParamFormValue(
  values: ParamFormValues,
  name: string,
  change: (value: string) => string,
): ParamFormValues {
  return { ...values, [name]: change(readParamFormValue(values, name)) };
}

/** Those that the others don't have, or have otherwise. */
export function pickOtherFormValues(
  values: ParamFormValues,
  others: ParamFormValues,
): ParamFormValues {
  const entries = Object.entries(values);
  return Object.fromEntries(entries.filter(([name, value]) => value !== others[name]));
}

export function createDefaultFormValues(params: WorkflowParamDefinition[] = []): ParamFormValues {
  return Object.fromEntries(params.map((param) => [param.name, readDefaultFormValue(param)]));
}

export function readDefaultFormValue(param: WorkflowParamDefinition): string {
  return normalizeParamFormValue(param, param.defaultValue ?? "");
}

export function normalizeParamFormValue(param: WorkflowParamDefinition, text: string): string {
  return hasSeveralValues(param) ? normalizeMultiParamValue(text) : text;
}

function hasSeveralValues(param: WorkflowParamDefinition): boolean {
  return param.type !== "boolean" && isMultiParam(param);
}

/**
 * A run gets what the form shows. What it would take by itself is left out: a default that the values don't name, and
 * an empty value where there is no default. Positional values come last, behind every flag, and nothing is refused.
 */
export function formValuesToArgs(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): string[] {
  const options = params.filter((param) => param.type !== "positional");
  return joinRunArgs(
    options.map((param) => formatOptionArgs(param, values)),
    formatPositionalArgs(params, values),
  );
}

export function formatPositionalArgs(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): string[] {
  const positionals = params.filter((param) => param.type === "positional");
  return fillPositionalArgs(
    positionals,
    positionals.map((param) => readToldText(param, values)),
  );
}

/**
 * What somebody has written, without the blanks around it. Those before the first of several lines stay: in a pasted
 * table they are an empty cell.
 */
export function trimWrittenText(text: string): string {
  return text.includes("\n") ? text.replace(/^\s*\n/, "").trimEnd() : text.trim();
}

/** Nothing where the run takes the right value by itself. */
function readToldText(param: WorkflowParamDefinition, values: ParamFormValues): string | undefined {
  if (!Object.hasOwn(values, param.name)) return undefined;
  const value = readParamFormValue(values, param.name);
  // The blanks of a default are its author's.
  const isDefault = value === readDefaultFormValue(param);
  const text = isDefault ? value : normalizeParamFormValue(param, trimWrittenText(value));
  return text !== "" || isEmptyValueTold(param) ? text : undefined;
}

function formatOptionArgs(param: WorkflowParamDefinition, values: ParamFormValues): string[] {
  const { name, type, flag, defaultValue } = param;
  if (type === "boolean") {
    if (!flag) return [];
    const value = readParamFormValue(values, name).trim();
    if (value === "true") return [flag];
    // Only a parameter that is on by itself must be told that it is off.
    return value === "false" && defaultValue === "true" ? [flag, "false"] : [];
  }
  const text = readToldText(param, values);
  if (text === undefined) return [];
  if (flag) return [flag, text];
  return type === "file" || text === "" ? [] : [text];
}

/** Arguments that no parameter is declared for are left out. */
export function argsToFormValues(
  params: WorkflowParamDefinition[],
  args: string[],
): ParamFormValues {
  return { ...createDefaultFormValues(params), ...readExplicitArgsFormValues(params, args) };
}

/** Only what the arguments themselves say, without any defaults. */
export function readExplicitArgsFormValues(
  params: WorkflowParamDefinition[],
  args: string[],
): ParamFormValues {
  const values: ParamFormValues = {};
  const positionals = params.filter((param) => param.type === "positional");
  for (const { option, args: group } of groupArgs(params, args)) {
    if (option) {
      const implied = option.type === "boolean" ? "true" : "";
      const text = group[1] ?? implied;
      const earlier = readParamFormValue(values, option.name);
      values[option.name] = hasSeveralValues(option)
        ? writeMultiParamValues([earlier, text].flatMap(readMultiParamValues))
        : addArgumentText(option, earlier, text);
    } else {
      const positional = positionals.shift();
      if (positional) values[positional.name] = group[0]!;
    }
  }
  return values;
}

/** Whether a form shows all that the arguments say. What it has no field for, a run from it would lose. */
export function canFormHoldArgs(params: WorkflowParamDefinition[], args: string[]): boolean {
  const positionalCount = params.filter((param) => param.type === "positional").length;
  const standingAlone = groupArgs(params, args).filter((group) => !group.option);
  if (standingAlone.length > positionalCount) return false;
  const values = argsToFormValues(params, args);
  const sent = argsToFormValues(params, formValuesToArgs(params, values));
  return params.every(({ name, type }) =>
    type === "boolean"
      ? (values[name] === "true") === (sent[name] === "true")
      : values[name] === sent[name],
  );
}

export function formValuesToText(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): string {
  return argsToText(formValuesToArgs(params, values));
}

/** What makes a parameter another one in the eyes of its form. */
const SIGNATURE_FIELDS = [
  "name",
  "flag",
  "shortFlag",
  "type",
  "required",
  "defaultValue",
  "format",
  "multiple",
  "control",
  "panel",
  "resolveOnInput",
  "options",
] as const satisfies (keyof WorkflowParamDefinition)[];

/** Two parameter lists with equal signatures are the same form, which keeps what the user entered. */
export function createParamsSignature(form: {
  workflowName?: string;
  target?: string;
  params: WorkflowParamDefinition[];
}): string {
  const params = form.params.map((param) =>
    Object.fromEntries(SIGNATURE_FIELDS.map((field) => [field, param[field]])),
  );
  return JSON.stringify({ workflowName: form.workflowName ?? "", target: form.target, params });
}
