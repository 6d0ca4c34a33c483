/*
 * Shows the permission panel for the tools of one entrypoint and writes each choice to the store.
 * Reading goes by a scope key made of workflow, target and entrypoint, and writing passes the same
 * three along with the list of tools.
 */
import { createWorkflowEntrypointScopeKey } from "../../../model/projects/index.ts";
import { setToolPermissionPolicy, useDesktopStore } from "../../../store/index.ts";
import { ToolPermissionPanel } from "../tool-permissions/index.ts";
import type { Entrypoint, EntrypointOwner } from "./use-entrypoint-input.ts";

interface EntrypointToolsProps extends EntrypointOwner {
  entrypoint: Entrypoint;
}

/** What the tools of an entrypoint may do in its next run. */
export function EntrypointTools({ workflowId, target, entrypoint }: EntrypointToolsProps) {
  const { id: entrypointId, tools } = entrypoint;
  const scope = createWorkflowEntrypointScopeKey(workflowId, target, entrypointId);
  // Undefined as long as this scope has no entry; the panel gets it as it is.
  const policies = useDesktopStore((state) => state.toolPermissionPolicies[scope]);
  return (
    <ToolPermissionPanel
      tools={tools}
      policies={policies}
      onChange={(toolName, policy) =>
        setToolPermissionPolicy(workflowId, toolName, policy, {
          resolvedTarget: target,
          entrypointId,
          tools: tools ?? [],
        })
      }
    />
  );
}
