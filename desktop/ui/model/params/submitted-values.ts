/** The values of a form as a run gets them, each of its parameter's type, and their texts again. */
import { i18n } from "@orvanta/shared/i18n";
import { tryParseJson } from "@orvanta/shared/json";
import { formatAnswer, formatUnknownValue } from "@orvanta/shared/live-runs";
import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import {
  createDefaultFormValues,
  readParamFormValue,
  type ParamFormValues,
} from "./form-values.ts";
import { readMultiParamValues } from "./multi-values.ts";

/** The values that a question suggests; its own go before those of its parameters. */
export function createQuestionFormValues(question: {
  params: WorkflowParamDefinition[];
  defaultValues?: Record<string, unknown>;
}): ParamFormValues {
  const own = Object.entries(question.defaultValues ?? {});
  return {
    ...createDefaultFormValues(question.params),
    ...Object.fromEntries(own.map(([name, value]) => [name, formatUnknownValue(value)])),
  };
}

/** What can't be read as its type is sent as it was written: the run decides. */
export function parseSubmittedValues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): Record<string, unknown> {
  const entries = params.map((param) => [
    param.name,
    parseSubmittedValue(param, readParamFormValue(values, param.name)),
  ]);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

function parseSubmittedValue(param: WorkflowParamDefinition, text: string): unknown {
  if (param.type === "number") {
    return text.trim() === "" ? undefined : parseNumberValue(text);
  }
  if (param.type === "boolean") return text === "true";
  if (isMultiParam(param)) return readMultiParamValues(text);
  const json = param.format === "json" ? tryParseJson(text) : undefined;
  return json === undefined ? text : json;
}

/** A number that would lose digits, such as that of a card, stays a text, and so does what is none. */
export function parseNumberValue(text: string): number | string {
  const number = Number(text);
  return Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : text;
}

export function formatSubmittedValue(param: WorkflowParamDefinition, value: unknown): string {
  if (param.type === "boolean") return value === true ? i18n.t("agree") : i18n.t("disagree");
  return formatAnswer(param, value);
}
