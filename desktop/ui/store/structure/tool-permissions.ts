import { storeText } from "@orvanta/shared/browser-storage";
import type { WorkflowToolPermissionDefinition, WorkflowToolPermissionPolicy } from "orvanta";
import {
  createWorkflowEntrypointScopeKey,
  listDisabledTools,
  sanitizeWorkflowToolPermissionPolicies,
} from "../../model/projects/index.ts";
import { TOOL_PERMISSION_POLICIES_STORAGE_KEY } from "../record/runs.ts";
import { showError, useDesktopStore, type DesktopState } from "../record/index.ts";

export interface ToolPermissionScope {
  resolvedTarget: string;
  entrypointId: string;
  /** Those that the entrypoint declares; absent, those of the whole project count. */
  tools?: WorkflowToolPermissionDefinition[];
}

/**
 * What a tool may do in runs of an entrypoint, or without a scope in those of the project. Tools that are
 * not declared any more are forgotten with it.
 */
export function setToolPermissionPolicy(
  projectId: string,
  toolName: string,
  { enabled, autoApprove }: WorkflowToolPermissionPolicy,
  scope?: ToolPermissionScope,
): void {
  if (!projectId || !toolName) return;
  const { toolPermissionPolicies, structure } = useDesktopStore.getState();
  const key = scope
    ? createWorkflowEntrypointScopeKey(projectId, scope.resolvedTarget, scope.entrypointId)
    : projectId;
  const policies = { ...toolPermissionPolicies[key], [toolName]: { enabled, autoApprove } };
  const declared = scope?.tools ?? structure?.structure.tools;
  const changed = {
    ...toolPermissionPolicies,
    [key]: sanitizeWorkflowToolPermissionPolicies(policies, declared),
  };
  useDesktopStore.setState({ toolPermissionPolicies: changed });
  storeToolPermissionPolicies();
}

/** Belongs behind every change of them. */
export function storeToolPermissionPolicies(): void {
  const { toolPermissionPolicies } = useDesktopStore.getState();
  storeText(TOOL_PERMISSION_POLICIES_STORAGE_KEY, JSON.stringify(toolPermissionPolicies));
}

/** Tells the host what is off, now and after every change: it runs schedules also while no page is there. */
export function followDisabledTools(): void {
  const tell = ({ toolPermissionPolicies }: DesktopState) => {
    const disabled = listDisabledTools(toolPermissionPolicies);
    window.orvantaDesktop.setDisabledTools(disabled).catch(showError);
  };
  tell(useDesktopStore.getState());
  useDesktopStore.subscribe((state, before) => {
    if (state.toolPermissionPolicies !== before.toolPermissionPolicies) tell(state);
  });
}
