/** The fixed parameters of a schedule: typed where they are stored, texts where they are edited. */
import { i18n } from "@orvanta/shared/i18n";
import { tryParseJson } from "@orvanta/shared/json";
import {
  isEmptyValueTold,
  isMultiParam,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";
import {
  createDefaultFormValues,
  formatUnknownValue,
  parseNumberValue,
  readMultiParamValues,
  readDefaultFormValue,
  readParamFormValue,
  trimWrittenText,
  type ParamFormValues,
} from "../../../model/params/index.ts";

export function createFormValues(
  params: WorkflowParamDefinition[],
  paramValues: Record<string, unknown>,
): ParamFormValues {
  const stored = params
    .filter(({ name }) => Object.hasOwn(paramValues, name))
    .map((param) => [param.name, formatScheduleInput(param, paramValues[param.name])]);
  return { ...createDefaultFormValues(params), ...Object.fromEntries(stored) };
}

function formatScheduleInput(param: WorkflowParamDefinition, value: unknown): string {
  if (isMultiParam(param)) return JSON.stringify([value ?? []].flat());
  return formatUnknownValue(value);
}

/**
 * What is left empty is passed on only where it hides a default, and a default never: each run takes the one of its
 * day. Fails with what the user is to read.
 */
export function formValuesToScheduleInputs(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): Record<string, unknown> {
  const given = params.flatMap((param) => {
    const value = readParamFormValue(values, param.name);
    const text = trimWrittenText(value);
    if (text === "" && param.required) throw createError("paramRequired", param);
    if (value === readDefaultFormValue(param)) return [];
    if (text !== "") return [[param.name, parseScheduleInput(param, text)]];
    return isEmptyValueTold(param) ? [[param.name, isMultiParam(param) ? [] : ""]] : [];
  });
  return Object.fromEntries(given);
}

function parseScheduleInput(param: WorkflowParamDefinition, text: string): unknown {
  if (isMultiParam(param)) return readMultiParamValues(text);
  if (param.type === "boolean") return text === "true";
  if (param.type === "number") {
    if (!Number.isFinite(Number(text))) throw createError("paramNumber", param);
    return parseNumberValue(text);
  }
  if (param.type === "file" && param.format === "json") {
    const files = tryParseJson(text);
    if (files === undefined) throw createError("paramInvalidFile", param);
    return files;
  }
  return text;
}

function createError(
  key: "paramRequired" | "paramNumber" | "paramInvalidFile",
  { label, name }: WorkflowParamDefinition,
): Error {
  return new Error(i18n.t(`schedule.${key}`, { name: label || name }));
}
