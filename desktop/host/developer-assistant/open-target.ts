/*
 * Prepares a run of the developer assistant for its target: resolves the target, writes the
 * manifest of the directories within reach, and starts a host bridge for a project where the tool
 * is to be loaded. The answer tells the process of these through environment variables. What is
 * opened goes on the caller's stack at once, so when a later step fails, closing it is left to the
 * caller.
 */
import {
  DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID,
  shouldLoadDeveloperAssistantTool,
  type WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import { resolveLocalWorkspaceTarget } from "../local-projects/index.ts";
import { createBoardConfigurations } from "./board-configurations.ts";
import { startDeveloperAssistantHostBridge } from "./host-bridge/index.ts";
import type { AssistantHost, AssistantRunContext, AssistantRunOptions } from "./run-context.ts";
import { createDeveloperAssistantWorkspace } from "./workspace.ts";

/** What is opened is closed last first. */
export async function openAssistantTarget(
  host: AssistantHost,
  options: AssistantRunOptions,
  opened: AsyncDisposableStack,
): Promise<Omit<AssistantRunContext, "close">> {
  const resolved = await resolveLocalWorkspaceTarget(readTarget(options));
  // Stays undefined for a folder, which then gets neither a bridge nor a project id in the answer.
  const project = "project" in resolved ? resolved.project : undefined;
  if (project && project.origin !== "user") {
    throw new Error("小助手只能修改用户本地项目或已注册的普通文件夹，不能以其它内置项目为目标。");
  }
  // The project may have got another id since its run was stored.
  const assistantTarget: WorkspaceTarget = project
    ? { kind: "project", projectId: project.id }
    : { kind: "folder", folderId: resolved.id };

  const workspace = await createDeveloperAssistantWorkspace(assistantTarget);
  // Deferred before the bridge starts: if that fails, the stack still removes the manifest.
  opened.defer(() => workspace.close());
  const tool = DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID;
  const policy = options.toolPermissionPolicies?.[tool];
  let bridgeEnv: Record<string, string> = {};
  if (project && shouldLoadDeveloperAssistantTool(tool, project.projectType, policy)) {
    const board = createBoardConfigurations(host.boards, project.id);
    const bridge = await startDeveloperAssistantHostBridge(board);
    opened.defer(() => bridge.close());
    bridgeEnv = bridge.environment;
  }
  const primary = workspace.manifest.roots.find(({ role }) => role === "primary");
  // Both kinds of target put a root of depth 0 with this role into the manifest, so this holds as
  // long as links.ts and workspace.ts do so.
  if (!primary) throw new Error("Developer assistant workspace is missing its primary root.");
  return {
    assistantTarget,
    assistantTargetProjectId: project?.id,
    runtimeEnv: {
      WORKFLOW_DEVELOPER_ASSISTANT_WORKDIR: primary.rootPath,
      WORKFLOW_DEVELOPER_ASSISTANT_WORKSPACE_MANIFEST: workspace.manifestPath,
      ...bridgeEnv,
    },
  };
}

function readTarget({
  assistantTarget,
  assistantTargetProjectId,
}: AssistantRunOptions): WorkspaceTarget {
  // Wins over the older form when both are given. An older id of nothing but spaces counts as
  // missing.
  if (assistantTarget) return assistantTarget;
  const projectId = assistantTargetProjectId?.trim();
  if (!projectId) throw new Error("小助手需要一个本地目标工作区。");
  return { kind: "project", projectId };
}
