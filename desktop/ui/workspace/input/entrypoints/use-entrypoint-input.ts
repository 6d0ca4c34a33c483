import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowProjectStructure } from "orvanta";
import { createWorkflowEntrypointScopeKey } from "../../../model/projects/index.ts";
import {
  resolveParams,
  setWorkflowEntrypointArgsText,
  useDesktopStore,
} from "../../../store/index.ts";
import { useParamsInput } from "../params-input/index.ts";

export type Entrypoint = NonNullable<WorkflowProjectStructure["entrypoints"]>[number];

/** Whose runs are started, and from which of its versions. */
export interface EntrypointOwner {
  workflowId: string;
  target: string;
}

const NO_PARAMS: WorkflowParamDefinition[] = [];

/** What an entrypoint is started with. */
export function useEntrypointInput(
  { workflowId, target }: EntrypointOwner,
  entrypoint: Entrypoint,
) {
  const { id: entrypointId, params = NO_PARAMS, paramResolver } = entrypoint;
  const scope = createWorkflowEntrypointScopeKey(workflowId, target, entrypointId);
  const argsText = useDesktopStore((state) => state.workflowEntrypointArgsText[scope] ?? "");
  const setArgsText = (text: string) =>
    setWorkflowEntrypointArgsText(workflowId, target, entrypointId, text);
  const input = useParamsInput({
    argsText,
    onArgsTextChange: setArgsText,
    params,
    workflowName: workflowId,
    target,
    onResolveParams: paramResolver?.enabled
      ? (request, options) => resolveParams({ entrypointId, ...request }, options)
      : undefined,
  });
  return { ...input, argsText, setArgsText };
}
