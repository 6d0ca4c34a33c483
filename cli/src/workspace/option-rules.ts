/*
 * Decides which options of a workspace command contradict each other or the command itself.
 * `assertOptionsFitTogether` goes through a table of rules from top to bottom and throws the
 * message of the first that is broken, so the order of the table decides what a user with several
 * mistakes is told. The questions whether a project group is meant and whether execution targets
 * are named are exported as well, so that other modules answer them in the same way as the rules.
 */
import type { MessageKey } from "@orvanta/shared/i18n";
import { createCliError } from "../cli-error.ts";
import type { ParsedWorkspaceArgs, WorkspaceCommandOptions } from "./arguments.ts";

/**
 * True means broken. An option that wasn't given may answer undefined, which counts as not broken.
 */
type Test = (options: WorkspaceCommandOptions, command: string) => boolean | undefined;

/**
 * Makes a rule from an option and the commands that take it: `noWait` for "upload" breaks nothing,
 * for "publish" it does.
 */
const isOnlyFor =
  (commands: string[], isGiven: Test): Test =>
  (options, command) =>
    isGiven(options, command) && !commands.includes(command);

/** What can't go together, and how it is told. Only the first message is. */
const RULES: [message: MessageKey<"cli">, isBroken: Test][] = [
  [
    "noWaitReleaseLogConflict",
    ({ noWait, releaseLog }, command) => command === "upload" && noWait && releaseLog !== undefined,
  ],
  ["noWaitCommandUnsupported", isOnlyFor(["upload"], ({ noWait }) => noWait)],
  [
    "noWaitProjectGroupUnsupported",
    (options) => options.noWait && shouldUseProjectGroupUpload(options),
  ],
  [
    "dependencyOptionCommandUnsupported",
    isOnlyFor(["pack", "upload", "publish"], ({ dependencies }) => dependencies.length > 0),
  ],
  [
    "grantDataAccessCommandUnsupported",
    isOnlyFor(["upload", "publish"], ({ dataGrants }) => dataGrants.length > 0),
  ],
  [
    "deploymentCommandUnsupported",
    isOnlyFor(["publish"], ({ deployment }) => deployment !== undefined),
  ],
  ["publishGroupCommandUnsupported", isOnlyFor(["upload"], ({ publishGroup }) => publishGroup)],
  [
    "projectGroupCommandUnsupported",
    isOnlyFor(["pack", "upload", "publish"], ({ projectGroup }) => projectGroup),
  ],
  ["executionTargetCommandUnsupported", isOnlyFor(["upload", "publish"], namesExecutionTargets)],
  [
    "desktopPlatformRequiresSource",
    ({ sourceMode, desktopPlatforms }) => sourceMode === "bundled" && desktopPlatforms.length > 0,
  ],
  [
    "deploymentOptionsConflict",
    (options) => options.deployment !== undefined && describesRelease(options),
  ],
];

export function assertOptionsFitTogether({ command, options }: ParsedWorkspaceArgs): void {
  const broken = RULES.find(([, isBroken]) => isBroken(options, command));
  if (broken) throw createCliError(broken[0]);
}

/** Whether a project travels together with the projects whose data it reads, or gets access to it. */
export function shouldUseProjectGroupUpload(options: WorkspaceCommandOptions): boolean {
  const { projectGroup, publishGroup, dependencies, dataGrants } = options;
  return Boolean(projectGroup || publishGroup) || dependencies.length + dataGrants.length > 0;
}

export function namesExecutionTargets(options: WorkspaceCommandOptions): boolean {
  // A server runtime that is refused is named too: `serverRuntime: false` answers true here, and
  // only undefined means that nobody has said anything.
  return options.serverRuntime !== undefined || options.desktopPlatforms.length > 0;
}

/** A planned deployment holds all of this already. */
function describesRelease(options: WorkspaceCommandOptions): boolean {
  // Compared with undefined and not by truth, so an empty text or a false counts as given.
  const { path, file, output, create, releaseLog, sourceMode } = options;
  return (
    [path, file, output, create, releaseLog, sourceMode].some((value) => value !== undefined) ||
    shouldUseProjectGroupUpload(options) ||
    namesExecutionTargets(options)
  );
}
