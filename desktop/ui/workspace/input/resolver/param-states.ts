import type { WorkflowParamResolveResult, WorkflowParamStatePatch } from "orvanta";
import { readParamState, type ParamResolverStates } from "../../../model/params/index.ts";

/** What a resolver has said of the parameters so far, with its newest answer laid over it. */
export function mergeParamStates(
  current: ParamResolverStates,
  patches: WorkflowParamResolveResult["params"] = {},
): ParamResolverStates {
  const changed = Object.entries(patches).map(([name, patch]) => [
    name,
    mergeState(readParamState(current, name), patch),
  ]);
  return { ...current, ...Object.fromEntries(changed) };
}

/** What was said of single options goes with the options that it was said of. */
function mergeState(
  current: WorkflowParamStatePatch | undefined,
  patch: WorkflowParamStatePatch,
): WorkflowParamStatePatch {
  const hasNewOptions = patch.resolvedOptions !== undefined;
  const options = hasNewOptions ? patch.options : { ...current?.options, ...patch.options };
  return { ...current, ...patch, options };
}
