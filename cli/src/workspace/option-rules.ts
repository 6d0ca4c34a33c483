import type { MessageKey } from "@orvanta/shared/i18n";
import { createCliError } from "../cli-error.ts";
import type { ParsedWorkspaceArgs, WorkspaceCommandOptions } from "./arguments.ts";

interface OptionRule {
  message: MessageKey<"cli">;
  isBroken(options: WorkspaceCommandOptions, command: string): boolean;
}

const isOneOf = (command: string, ...commands: string[]) => commands.includes(command);

/** The first broken rule is the one that is told. */
const RULES: OptionRule[] = [
  {
    message: "noWaitReleaseLogConflict",
    isBroken: ({ noWait, releaseLog }, command) =>
      command === "upload" && Boolean(noWait) && releaseLog !== undefined,
  },
  {
    message: "noWaitCommandUnsupported",
    isBroken: ({ noWait }, command) => Boolean(noWait) && command !== "upload",
  },
  {
    message: "noWaitProjectGroupUnsupported",
    isBroken: (options) => Boolean(options.noWait) && shouldUseProjectGroupUpload(options),
  },
  {
    message: "dependencyOptionCommandUnsupported",
    isBroken: ({ dependencies }, command) =>
      dependencies.length > 0 && !isOneOf(command, "pack", "upload", "publish"),
  },
  {
    message: "grantDataAccessCommandUnsupported",
    isBroken: ({ dataGrants }, command) =>
      dataGrants.length > 0 && !isOneOf(command, "upload", "publish"),
  },
  {
    message: "deploymentCommandUnsupported",
    isBroken: ({ deployment }, command) => deployment !== undefined && command !== "publish",
  },
  {
    message: "publishGroupCommandUnsupported",
    isBroken: ({ publishGroup }, command) => Boolean(publishGroup) && command !== "upload",
  },
  {
    message: "projectGroupCommandUnsupported",
    isBroken: ({ projectGroup }, command) =>
      Boolean(projectGroup) && !isOneOf(command, "pack", "upload", "publish"),
  },
  {
    message: "executionTargetCommandUnsupported",
    isBroken: (options, command) =>
      namesExecutionTargets(options) && !isOneOf(command, "upload", "publish"),
  },
  {
    message: "desktopPlatformRequiresSource",
    isBroken: ({ sourceMode, desktopPlatforms }) =>
      sourceMode === "bundled" && desktopPlatforms.length > 0,
  },
  {
    message: "deploymentOptionsConflict",
    isBroken: (options) => options.deployment !== undefined && describesRelease(options),
  },
];

export function assertOptionsFitTogether({ command, options }: ParsedWorkspaceArgs): void {
  const broken = RULES.find(({ isBroken }) => isBroken(options, command));
  if (broken) throw createCliError(broken.message);
}

/** Whether a project travels together with the projects whose data it reads, or gets access to it. */
export function shouldUseProjectGroupUpload(options: WorkspaceCommandOptions): boolean {
  const { projectGroup, publishGroup, dependencies, dataGrants } = options;
  return Boolean(projectGroup || publishGroup) || dependencies.length + dataGrants.length > 0;
}

export function namesExecutionTargets(options: WorkspaceCommandOptions): boolean {
  return options.serverRuntime !== undefined || options.desktopPlatforms.length > 0;
}

/** A planned deployment holds all of this already. */
function describesRelease(options: WorkspaceCommandOptions): boolean {
  const { path, file, output, create, releaseLog, sourceMode } = options;
  return (
    [path, file, output, create, releaseLog, sourceMode].some((value) => value !== undefined) ||
    shouldUseProjectGroupUpload(options) ||
    namesExecutionTargets(options)
  );
}
