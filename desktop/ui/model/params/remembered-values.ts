/** What a conversation remembers of its composer: the choices beside the message, not the message. */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { readDefaultFormValue, type ParamFormValues } from "./form-values.ts";
import { findMessageParam, isMainParam } from "./message-text.ts";

/** Whether the parameter is shown as a chip of the quick panel. */
export function isQuickOptionParam({ panel, control, options }: WorkflowParamDefinition): boolean {
  if (panel !== "quick") return false;
  if (!control) return options !== undefined && options.length > 0;
  return ["select", "radio", "checkboxes"].includes(control);
}

/** Whether a conversation keeps the choice for its next message. */
export function isRememberedParam(param: WorkflowParamDefinition): boolean {
  return !isMainParam(param);
}

export function readConversationParamValues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): ParamFormValues {
  const names = params.filter(isRememberedParam).map((param) => param.name);
  return Object.fromEntries(
    names.filter((name) => Object.hasOwn(values, name)).map((name) => [name, values[name]!]),
  );
}

/** A parameter that the conversation does not remember goes back to its default. */
export function restoreConversationParamValues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  remembered: ParamFormValues = {},
): ParamFormValues {
  const restored = params
    .filter(isRememberedParam)
    .map((param) => [
      param.name,
      Object.hasOwn(remembered, param.name)
        ? (remembered[param.name] ?? "")
        : readDefaultFormValue(param),
    ]);
  return restored.length === 0 ? values : { ...values, ...Object.fromEntries(restored) };
}

/** The composer after sending: the message and its files are gone, every other choice stays. */
export function clearConversationComposerFormValues(
  params: WorkflowParamDefinition[] = [],
  values: ParamFormValues,
): ParamFormValues {
  const message = findMessageParam(params);
  const sent = params.filter((param) => param === message || param.type === "file");
  if (sent.length === 0) return values;
  return { ...values, ...Object.fromEntries(sent.map((param) => [param.name, ""])) };
}
