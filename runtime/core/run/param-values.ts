import { addArgumentText, formatParamDefault, isMultiParam } from "@orvanta/shared/workflow-params";
import type {
  WorkflowParamDefinition,
  WorkflowParamValue,
  WorkflowParamValues,
} from "../executor/types.ts";

/**
 * Reads the arguments of a run into the values of its declared parameters. Values stay texts, and
 * nothing is refused: a text option takes whatever follows it, even another flag, and an argument
 * that is no known flag fills the next positional parameter. A flag that comes again adds to a list and to files,
 * and replaces any other value. `onUnused` hears of those that are left.
 */
export function parseWorkflowParamValues(
  params: WorkflowParamDefinition[] = [],
  args: string[],
  onUnused?: (argument: string) => void,
): WorkflowParamValues {
  const values: WorkflowParamValues = {};
  const options = new Map<string, WorkflowParamDefinition>();
  const positionals: WorkflowParamDefinition[] = [];
  const given = new Set<WorkflowParamDefinition>();
  for (const param of params) {
    values[param.name] = readArgumentValue(param, formatParamDefault(param.defaultValue) ?? "");
    if (param.type === "positional") {
      positionals.push(param);
      continue;
    }
    if (param.flag) options.set(param.flag, param);
    if (param.shortFlag) options.set(param.shortFlag, param);
  }

  for (let index = 0; index < args.length; index += 1) {
    const option = options.get(args[index]!);
    const next = args[index + 1];
    if (option?.type === "boolean") {
      const isExplicit = next === "true" || next === "false";
      values[option.name] = isExplicit ? next : "true";
      if (isExplicit) index += 1;
    } else if (option) {
      const value = readArgumentValue(option, next ?? "");
      values[option.name] = given.has(option)
        ? addArgumentValue(option, values[option.name]!, value)
        : value;
      given.add(option);
      index += 1;
    } else {
      const positional = positionals.shift();
      if (positional) values[positional.name] = readArgumentValue(positional, args[index]!);
      else onUnused?.(args[index]!);
    }
  }
  return values;
}

function readArgumentValue(param: WorkflowParamDefinition, text: string): WorkflowParamValue {
  return isMultiParam(param) ? readArgumentList(text) : text;
}

function addArgumentValue(
  param: WorkflowParamDefinition,
  earlier: WorkflowParamValue,
  value: WorkflowParamValue,
): WorkflowParamValue {
  if (typeof earlier === "string" && typeof value === "string") {
    return addArgumentText(param, earlier, value);
  }
  return [earlier, value].flat();
}

/**
 * A list is given as JSON text; any other text is a list of that one text, blanks included. Unlike a form's list, it
 * keeps items of every kind: as their JSON text.
 */
function readArgumentList(text: string): string[] {
  if (text.trim() === "") return [];
  try {
    const list: unknown = JSON.parse(text);
    if (Array.isArray(list)) {
      return list.map((item) => (typeof item === "string" ? item : JSON.stringify(item)));
    }
  } catch {
    // Not JSON: the text itself is the value.
  }
  return [text];
}
