/** Where a version may run: on the server, and on which desktops. */
import { isRecord } from "@orvanta/shared/json";
import {
  isWorkflowExecutorProjectType,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";
import type { WorkflowVersionExecutionTargets } from "../projects/index.ts";

type DesktopPlatform = WorkflowVersionExecutionTargets["desktop"][number];

const DESKTOP_PLATFORMS: readonly unknown[] = ["macos", "windows"] satisfies DesktopPlatform[];

/** Of a new version, unless the user chooses others. */
export function createDefaultWorkflowVersionExecutionTargets(
  projectType: WorkflowProjectType,
): WorkflowVersionExecutionTargets {
  return { server: isWorkflowExecutorProjectType(projectType), desktop: [] };
}

/** Fails with what is wrong with the given targets. */
export function normalizeWorkflowVersionExecutionTargets(
  value: unknown,
  projectType: WorkflowProjectType,
): WorkflowVersionExecutionTargets {
  if (!isRecord(value)) throw new Error("executionTargets must be an object.");
  const { server, desktop } = value;
  if (typeof server !== "boolean") throw new Error("executionTargets.server must be a boolean.");
  if (!Array.isArray(desktop)) throw new Error("executionTargets.desktop must be an array.");
  const wrong = desktop.findIndex((platform) => !DESKTOP_PLATFORMS.includes(platform));
  if (wrong >= 0) {
    throw new Error(`executionTargets.desktop[${wrong}] must be "macos" or "windows".`);
  }
  const hasExecutor = isWorkflowExecutorProjectType(projectType);
  if (!hasExecutor && server) {
    throw new Error(`${projectType} projects do not support Server execution.`);
  }
  if (hasExecutor && !server && desktop.length === 0) {
    throw new Error(
      "Executable projects must enable Server execution or at least one Desktop platform.",
    );
  }
  return { server, desktop: [...new Set(desktop as DesktopPlatform[])] };
}

/** A desktop runs a version from its sources, which only this mode keeps. */
export function assertWorkflowExecutionTargetsSourceMode(
  { desktop }: WorkflowVersionExecutionTargets,
  sourceMode: "bundled" | "source",
): void {
  if (desktop.length > 0 && sourceMode !== "source") {
    throw new Error('Desktop execution targets require sourceMode "source".');
  }
}

/** Of a published version: an early one says only whether it kept its sources, which every desktop runs. */
export function readWorkflowVersionExecutionTargets(
  value: unknown,
  sourceMode: "bundled" | "source",
  projectType: WorkflowProjectType,
): WorkflowVersionExecutionTargets {
  if (value !== undefined) return normalizeWorkflowVersionExecutionTargets(value, projectType);
  const { server } = createDefaultWorkflowVersionExecutionTargets(projectType);
  return { server, desktop: sourceMode === "source" ? ["macos", "windows"] : [] };
}

/** The same as options of the command-line tool. */
export function createExecutionTargetCliArgs({
  server,
  desktop,
}: WorkflowVersionExecutionTargets): string[] {
  return [
    server ? "--server-runtime" : "--no-server-runtime",
    ...desktop.flatMap((platform) => ["--desktop-platform", platform]),
  ];
}
