/** Which control a parameter gets. */
import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import {
  isDateParamControl,
  isImageFileReference,
  parseFileParamReferences,
  type DateParamControl,
} from "../../../model/params/index.ts";

/** More choices than these open in a list instead of standing side by side. */
const MAX_OPEN_CHOICES = 4;

/** A column of a form shows not many more letters. */
const COLUMN_LETTERS = 20;

type OptionControl = "checkboxes" | "radio" | "select" | "text" | "textarea";

type ParamControl =
  OptionControl | DateParamControl | "switch" | "no-options" | "images" | "file" | "number";

export function resolveParamControl(param: WorkflowParamDefinition, value: string): ParamControl {
  const { type, control, options } = param;
  if (type === "boolean") return "switch";
  const isChoice = options || ["select", "radio", "checkboxes"].includes(control ?? "");
  if (isChoice && !options?.length) return "no-options";
  const optionControl = isChoice ? resolveOptionControl(param) : "text";
  if (optionControl !== "text" && optionControl !== "textarea") return optionControl;
  if (type === "file") return isImageParam(param, value) ? "images" : "file";
  if (type === "number") return "number";
  if (isDateParamControl(control)) return control;
  return control === "textarea" ? "textarea" : "text";
}

/** How the user chooses from options. Several values can only be ticked, whatever the parameter wants. */
export function resolveOptionControl(param: WorkflowParamDefinition): OptionControl {
  const { control, options = [] } = param;
  if (isMultiParam(param)) return "checkboxes";
  switch (control) {
    case "radio":
    case "select":
    case "text":
    case "textarea":
      return control;
    default:
      return options.length <= MAX_OPEN_CHOICES ? "radio" : "select";
  }
}

function isImageParam({ name, accept = [] }: WorkflowParamDefinition, value: string): boolean {
  return (
    accept.some((mediaType) => /^image\//i.test(mediaType)) ||
    /image/i.test(name) ||
    parseFileParamReferences(value).some(isImageFileReference)
  );
}

/** `--mood / -m`; nothing for a parameter without a flag. */
export function formatParamFlags({ flag, shortFlag }: WorkflowParamDefinition): string {
  return flag ? [flag, shortFlag].filter(Boolean).join(" / ") : "";
}

export function readParamPlaceholder(param: WorkflowParamDefinition): string {
  return param.description?.trim() || formatParamFlags(param) || param.name;
}

/** How many of a form's three columns show all of a text. Signs of Chinese, Japanese and Korean are twice as wide. */
export function countColumns(text: string): number {
  const width = text.replace(/[\u2e80-\ud7ff]/g, "  ").length;
  return Math.min(3, Math.ceil(width / COLUMN_LETTERS));
}
