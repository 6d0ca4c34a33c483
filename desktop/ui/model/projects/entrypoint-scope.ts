/** The key under which something is kept for one entrypoint of a project. */
export function createWorkflowEntrypointScopeKey(
  workflowId: string,
  resolvedTarget: string,
  entrypointId: string,
): string {
  return JSON.stringify([workflowId, resolvedTarget, entrypointId].map((text) => text.trim()));
}
