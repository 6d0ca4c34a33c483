import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowProjectStructure } from "orvanta";
import { EMPTY_PARAMS_DRAFT } from "../../../model/params/index.ts";
import { createWorkflowEntrypointScopeKey } from "../../../model/projects/index.ts";
import { changeEntrypointDraft, resolveParams, useDesktopStore } from "../../../store/index.ts";
import { useParamsInput } from "../params-input/index.ts";

export type Entrypoint = NonNullable<WorkflowProjectStructure["entrypoints"]>[number];

/** Whose runs are started, and from which of its versions. */
export interface EntrypointOwner {
  workflowId: string;
  target: string;
}

const NO_PARAMS: WorkflowParamDefinition[] = [];

/** The key of what the user leaves in a form. It is there for the next version that somebody publishes, too. */
export function createEnteredScopeKey(
  { workflowId, target }: EntrypointOwner,
  entrypointId: string,
): string {
  const side = target === "dev" ? target : "latest";
  return createWorkflowEntrypointScopeKey(workflowId, side, entrypointId);
}

/** What an entrypoint is started with. */
export function useEntrypointInput(
  { workflowId, target }: EntrypointOwner,
  entrypoint: Entrypoint,
  onReady: () => void,
) {
  const { id: entrypointId, params = NO_PARAMS, paramResolver } = entrypoint;
  const scope = createEnteredScopeKey({ workflowId, target }, entrypointId);
  const entered = useDesktopStore((state) => state.entrypointDrafts[scope] ?? EMPTY_PARAMS_DRAFT);
  // Once the last parameter is gone, nobody has typed the arguments that its form has left.
  const isGone = entered.form !== undefined && params.length === 0;
  return useParamsInput({
    draft: isGone ? EMPTY_PARAMS_DRAFT : entered,
    onDraftChange: (change) => changeEntrypointDraft(scope, change),
    params,
    workflowName: workflowId,
    target,
    onReady,
    onResolveParams: paramResolver?.enabled
      ? (request, options) => resolveParams({ entrypointId, ...request }, options)
      : undefined,
  });
}
