import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { DesktopPlatform, SourceMode, WorkspaceCommandOptions } from "./arguments.ts";
import { namesExecutionTargets } from "./option-rules.ts";

/** Where a release is meant to run. */
export interface ExecutionTargets {
  server: boolean;
  /** The platforms that receive a downloadable release. */
  desktop: DesktopPlatform[];
}

/** Without any such option the server decides. A board has nothing to run there unless it is asked for. */
export function resolveRequestedExecutionTargets(
  options: WorkspaceCommandOptions,
  projectType?: WorkflowProjectType,
): ExecutionTargets | undefined {
  if (!namesExecutionTargets(options)) return undefined;
  return {
    server: options.serverRuntime ?? projectType !== "kanban",
    desktop: options.desktopPlatforms,
  };
}

/** A desktop runs a project from its sources. */
export function resolveRequestedSourceMode(
  options: WorkspaceCommandOptions,
  targets: ExecutionTargets | undefined,
): SourceMode | undefined {
  return targets?.desktop.length ? "source" : options.sourceMode;
}
