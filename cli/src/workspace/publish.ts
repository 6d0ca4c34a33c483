/*
 * Chooses between three ways to publish. A deployment id is published as it is, options that call
 * for a project group lead to packing, sending and publishing that group, and anything else
 * releases the draft of a single workflow. The checks run in this order, so a deployment id wins
 * over group options.
 */
import { requireLogin, requirePositional, type ParsedWorkspaceArgs } from "./arguments.ts";
import {
  resolveRequestedExecutionTargets,
  resolveRequestedSourceMode,
} from "./execution-targets.ts";
import { shouldUseProjectGroupUpload } from "./option-rules.ts";
import { readRemoteWorkflowProjectType, resolveRemoteWorkflowId } from "./server-projects.ts";
import { publishDeployment, publishDraft } from "./server/releases.ts";

/** Turns a prepared draft into a release, or publishes a deployment that was planned before. */
export async function commandPublish(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const { options } = parsed;
  if (options.deployment !== undefined) return publishDeployment(options, options.deployment);
  if (shouldUseProjectGroupUpload(options)) {
    // Asked for only here, because a deployment is published without naming a workflow.
    const workflowArg = requirePositional(parsed, 0, "workflow");
    const { commandProjectGroupUpload } = await import("./project-groups/upload.ts");
    // The last argument makes the upload publish even when no release log is given.
    return commandProjectGroupUpload(parsed, workflowArg, true);
  }

  const workflowId = await resolveRemoteWorkflowId(parsed);
  // Only then does the type decide whether the release runs on the server too.
  const needsProjectType =
    options.serverRuntime === undefined && options.desktopPlatforms.length > 0;
  // The server is asked for the type only if desktop platforms were given without a word on the
  // server runtime; otherwise the type stays undefined.
  const projectType = needsProjectType
    ? await readRemoteWorkflowProjectType(options, workflowId)
    : undefined;
  const targets = resolveRequestedExecutionTargets(options, projectType);
  await publishDraft(options, workflowId, {
    releaseLog: options.releaseLog,
    sourceMode: resolveRequestedSourceMode(options, targets),
    executionTargets: targets,
  });
}
