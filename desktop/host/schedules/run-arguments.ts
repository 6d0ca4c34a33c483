/** Turns the parameter values of a schedule into the command line of its run. */
import { tryParseJson } from "@orvanta/shared/json";
import { validateWorkflowScheduleParamValues } from "@orvanta/shared/schedules";
import {
  fillPositionalArgs,
  isEmptyValueTold,
  isMultiParam,
  joinRunArgs,
  listRunFlags,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";

/** What an input and a default say for yes and no. Only a default can be empty. */
const BOOLEANS_BY_TEXT = new Map([
  ...["true", "1", "yes", "on"].map((text) => [text, true] as const),
  ...["false", "0", "no", "off", ""].map((text) => [text, false] as const),
]);

/**
 * Flags come first, positional values last, both in the order in which the parameters are declared. Unlike the values
 * of a form, inputs are typed: what doesn't suit its parameter is refused, and a default stands in for what is missing.
 */
export function localWorkflowInputsToArgs(
  workflowId: string,
  inputs: Record<string, unknown>,
  params: readonly WorkflowParamDefinition[],
): string[] {
  const names = Object.keys(inputs);
  if (params.length === 0 && names.length > 0) {
    throw new Error(`Workflow "${workflowId}" entrypoint does not declare params.`);
  }
  const unknown = names.filter((name) => !params.some((param) => param.name === name));
  if (unknown.length > 0) throw new Error(`Unknown Workflow input(s): ${unknown.join(", ")}.`);

  const flags = listRunFlags(params);
  const flagged: string[][] = [];
  const positional: (string | undefined)[] = [];
  for (const param of params) {
    // A given empty value means none; it does not bring the default back.
    const value = Object.hasOwn(inputs, param.name) ? inputs[param.name] : param.defaultValue;
    if (value === undefined || value === null || value === "") {
      if (param.required === true) throw createInputError(param.name, "is required");
      const isTold = isEmptyValueTold(param);
      if (param.type === "positional") positional.push(isTold ? "" : undefined);
      else if (isTold && param.flag) flagged.push([param.flag, ""]);
    } else if (param.type === "boolean") {
      flagged.push(formatBooleanInput(param, value));
    } else if (param.type === "positional") {
      const text = formatInputText(param, value);
      if (flags.includes(text)) {
        throw createInputError(param.name, `can't be "${text}", which is an option of the run`);
      }
      positional.push(text);
    } else {
      flagged.push([...(param.flag ? [param.flag] : []), formatInputText(param, value)]);
    }
  }
  validateWorkflowScheduleParamValues(inputs, params, "Workflow inputs");
  const positionals = params.filter(({ type }) => type === "positional");
  return joinRunArgs(flagged, fillPositionalArgs(positionals, positional));
}

function createInputError(field: string, problem: string): Error {
  return new Error(`Workflow input "${field}" ${problem}.`);
}

/** A flag alone means true; false has to be said only where the default is true. */
function formatBooleanInput(param: WorkflowParamDefinition, value: unknown): string[] {
  const flag = param.flag || `--${param.name}`;
  const isOn = readLocalWorkflowBoolean(value, param.name);
  const isOnByDefault = readLocalWorkflowBoolean(param.defaultValue ?? false, param.name);
  if (isOn) return [flag];
  return isOnByDefault ? [flag, "false"] : [];
}

function readLocalWorkflowBoolean(value: unknown, field: string): boolean {
  const isOn =
    typeof value === "object"
      ? undefined
      : BOOLEANS_BY_TEXT.get(String(value).trim().toLowerCase());
  if (isOn === undefined) throw createInputError(field, "must be a boolean");
  return isOn;
}

function formatInputText(param: WorkflowParamDefinition, value: unknown): string {
  if (isMultiParam(param)) return stringifyLocalWorkflowMultiValue(value, param.name);
  const text = typeof value === "string" ? value : JSON.stringify(value);
  if (text === undefined) {
    const problem =
      param.type === "file" ? "must be JSON-serializable" : "cannot be converted to an argument";
    throw createInputError(param.name, problem);
  }
  if (param.type === "number" && !Number.isFinite(Number(text))) {
    throw createInputError(param.name, "must be a number");
  }
  return text;
}

/** Several values travel as the JSON text of a list, also when they came as such a text or alone. */
function stringifyLocalWorkflowMultiValue(value: unknown, field: string): string {
  if (Array.isArray(value)) return JSON.stringify(value);
  if (typeof value === "string") {
    const list = tryParseJson(value);
    return JSON.stringify(Array.isArray(list) ? list : [value]);
  }
  if (typeof value === "number" || typeof value === "boolean") return JSON.stringify([value]);
  throw createInputError(field, "must be an array or scalar value");
}
