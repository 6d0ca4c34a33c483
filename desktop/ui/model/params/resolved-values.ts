/** What a parameter resolver answers, written into the form or into the arguments that the user typed. */
import {
  formatParamDefault,
  readFlags,
  readParamOption,
  type WorkflowParamDefinition,
} from "@orvanta/shared/workflow-params";
import type { WorkflowParamResolveResult, WorkflowParamStatePatch } from "orvanta";
import { groupArgs, isBooleanText } from "./arg-groups.ts";
import {
  formatPositionalArgs,
  formValuesToArgs,
  readDefaultFormValue,
  readParamFormValue,
  type ParamFormValues,
} from "./form-values.ts";
import { writeMultiParamValues } from "./multi-values.ts";

/** The resolver's latest word on each parameter, by name. */
export type ParamResolverStates = Record<string, WorkflowParamStatePatch>;

/** Nothing for a parameter that the resolver has not spoken of. */
export function readParamState(
  states: ParamResolverStates,
  name: string,
): WorkflowParamStatePatch | undefined {
  return Object.hasOwn(states, name) ? states[name] : undefined;
}

/** Whether the resolver lets the user see the parameter. */
export function isParamVisible(states: ParamResolverStates, name: string): boolean {
  return readParamState(states, name)?.visible !== false;
}

export function applyResolvedParamValuePatches(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  patches: WorkflowParamResolveResult["params"] = {},
): { changed: boolean; changedNames: Set<string>; values: ParamFormValues } {
  const declared = new Map(params.map((param) => [param.name, param]));
  const changes = Object.entries(patches)
    .filter(([name, patch]) => declared.has(name) && patch.value !== undefined)
    .map(([name, patch]) => [name, formatResolvedValue(declared.get(name)!, patch.value)] as const)
    .filter(([name, text]) => text !== readParamFormValue(values, name));
  return {
    changed: changes.length > 0,
    changedNames: new Set(changes.map(([name]) => name)),
    values: changes.length > 0 ? { ...values, ...Object.fromEntries(changes) } : values,
  };
}

/**
 * A number that is taken away keeps its default: there is no empty one. Authors write numbers and switches as such,
 * too.
 */
function formatResolvedValue(
  param: WorkflowParamDefinition,
  value: WorkflowParamStatePatch["value"],
): string {
  if (Array.isArray(value)) return writeMultiParamValues(value.map(String));
  return formatParamDefault(value) || (param.type === "number" ? readDefaultFormValue(param) : "");
}

/** Changes only what the resolver changed, so that the user's other arguments stay as typed. */
export function applyResolvedParamValuePatchesToArgs(
  params: WorkflowParamDefinition[],
  args: string[],
  values: ParamFormValues,
  changedNames: ReadonlySet<string>,
): string[] {
  const flags = new Set(params.flatMap(readFlags));
  const changed = params.filter((param) => changedNames.has(param.name));
  const options = changed.filter((param) => param.type !== "positional");
  const next = options.reduce(
    (current, param) =>
      replaceFlaggedParamArgs(current, param, formValuesToArgs([param], values), flags),
    args,
  );
  return options.length === changed.length ? next : replacePositionalArgs(next, params, values);
}

/** The replacement takes the place of the first occurrence, or the end; later occurrences go. */
function replaceFlaggedParamArgs(
  args: string[],
  param: WorkflowParamDefinition,
  replacement: string[],
  flags: ReadonlySet<string>,
): string[] {
  const ownFlags = readFlags(param);
  const kept: string[] = [];
  let place: number | undefined;
  for (let index = 0; index < args.length; index += 1) {
    if (!ownFlags.includes(args[index]!)) {
      kept.push(args[index]!);
      continue;
    }
    place ??= kept.length;
    const next = args[index + 1];
    const isOwnValue =
      param.type === "boolean"
        ? isBooleanText(next)
        : next !== undefined && shouldConsumeFlagValue(next, flags);
    if (isOwnValue) index += 1;
  }
  return kept.toSpliced(place ?? kept.length, 0, ...replacement);
}

/** A text that looks like an option is not taken for the value of the flag before it. */
function shouldConsumeFlagValue(text: string, flags: ReadonlySet<string>): boolean {
  return !flags.has(text) && !/^--?[A-Za-z]/.test(text);
}

/** Each positional value stands where one stood, and new ones at the end. */
function replacePositionalArgs(
  args: string[],
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): string[] {
  const groups = groupArgs(params, args);
  const places = groups.filter((group) => !group.option);
  const count = params.filter(({ type }) => type === "positional").length;
  const texts = formatPositionalArgs(params, values);
  // What stands behind the last positional value must not move up into its place.
  if (places.length > count) texts.push(...Array<string>(count - texts.length).fill(""));
  const kept = groups.flatMap((group) => {
    const place = places.indexOf(group);
    return place < 0 || place >= count ? group.args : texts.slice(place, place + 1);
  });
  return [...kept, ...texts.slice(places.length)];
}

export function resolveParamDefinition(
  param: WorkflowParamDefinition,
  state?: WorkflowParamStatePatch,
): WorkflowParamDefinition {
  const options = state?.resolvedOptions?.map(readParamOption);
  return options ? { ...param, options } : param;
}

export function shouldResolveParamsOnInput(params: WorkflowParamDefinition[] = []): boolean {
  return params.some((param) => param.resolveOnInput === true);
}
