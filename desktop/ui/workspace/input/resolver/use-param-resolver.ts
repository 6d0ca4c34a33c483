import { useEffect, useLayoutEffect, useState } from "react";
import { useStore } from "zustand";
import { isWriting } from "../../../kit/focus/index.ts";
import {
  ParamResolution,
  type ParamResolutionState,
  type ParamResolverOptions,
} from "./param-resolution.ts";

export interface ParamResolver extends ParamResolutionState {
  /** For a change in the form, before the form itself is told. */
  notifyParamChange(paramName: string): void;
  retry(): void;
}

/** Lets the project's own code fill and shape a form while the user edits it. */
export function useParamResolver(options: ParamResolverOptions): ParamResolver {
  const [resolution] = useState(() => new ParamResolution(isWriting));
  // Each time that the form is drawn; it asks only where something has changed.
  useLayoutEffect(() => resolution.update(options));
  useEffect(() => () => resolution.close(), [resolution]);
  const state = useStore(resolution.store);
  const { notifyParamChange, retry } = resolution;
  return { ...state, notifyParamChange, retry };
}
