import { createWorkflowEntrypointScopeKey } from "../../model/projects/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** Keeps what the user has typed for an entrypoint while they are elsewhere. */
export function setWorkflowEntrypointArgsText(
  projectId: string,
  resolvedTarget: string,
  entrypointId: string,
  argsText: string,
): void {
  const scope = createWorkflowEntrypointScopeKey(projectId, resolvedTarget, entrypointId);
  useDesktopStore.setState(({ workflowEntrypointArgsText }) => ({
    workflowEntrypointArgsText: { ...workflowEntrypointArgsText, [scope]: argsText },
  }));
}

/** Keeps which entrypoints of a project are open. */
export function setExpandedEntrypoints(scope: string, ids: string[]): void {
  useDesktopStore.setState({ expandedEntrypoints: { scope, ids } });
}
