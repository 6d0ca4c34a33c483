/** What the process of a run needs beside its project's folder. Only the developer assistant needs much. */
import {
  isDeveloperAssistantProject,
  type WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import type { LocalProjectSummary } from "../local-projects/index.ts";
import type { ToolHost } from "../tool/index.ts";
import type { BoardSettings } from "./board-configurations.ts";

/** What it takes of the application. */
export interface AssistantHost extends Pick<ToolHost, "builtinProjects"> {
  readonly boards: BoardSettings;
}

export interface AssistantRunOptions {
  assistantTarget?: WorkspaceTarget;
  /** The older form of a project as target. */
  assistantTargetProjectId?: string;
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

/** Belongs to one process: a run that goes on after an answer gets another. */
export interface AssistantRunContext extends Omit<AssistantRunOptions, "toolPermissionPolicies"> {
  /** For the environment of the process. */
  runtimeEnv: Record<string, string>;
  /** To be called when the run has ended. */
  close(): Promise<void>;
}

/** When it fails, nothing stays open. */
export async function resolveAssistantRunContext(
  host: AssistantHost,
  project: LocalProjectSummary,
  options: AssistantRunOptions,
): Promise<AssistantRunContext> {
  await using opened = new AsyncDisposableStack();
  const { env } = opened.use(await host.builtinProjects.prepareRun(project));
  const isAssistant = isDeveloperAssistantProject(project);
  if (!isAssistant && (options.assistantTarget || options.assistantTargetProjectId)) {
    throw new Error("Only the developer assistant accepts a target workspace.");
  }
  const { runtimeEnv, ...target } = isAssistant
    ? await (await import("./open-target.ts")).openAssistantTarget(host, options, opened)
    : {};
  const kept = opened.move();
  return {
    ...target,
    runtimeEnv: { ...env, ...runtimeEnv },
    close: () => kept.disposeAsync(),
  };
}
