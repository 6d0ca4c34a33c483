import { normalizeLocale } from "@orvanta/shared/i18n";
import { ORVANTA_ARGUMENTS_ON_INPUT_ENV } from "@orvanta/shared/run-process";
import type { BuiltinProjectUse } from "../builtin-projects/index.ts";
import type { DesktopConfig } from "../configuration/index.ts";
import type { LocalProjectSummary } from "../local-projects/index.ts";
import { resolveWorkflowRuntimePaths } from "../runtime-paths/index.ts";
import type { ToolRequests } from "./requests.ts";
import { runToolProcess, type ToolOutcome, type ToolProcessOptions } from "./tool-process.ts";

/** What the command-line tool must know of the application that starts it. */
export interface ToolSettings {
  isPackaged: boolean;
  /** The application's own folder. */
  appPath: string;
  /** Holds the sign-in of the application. */
  userDataDirectory: string;
  /** Every process of the tool inherits it. */
  env: NodeJS.ProcessEnv;
}

/** The application, for commands that use its sign-in and must not outlive it. */
export interface ToolHost {
  options: ToolSettings & { config: DesktopConfig };
  toolRequests: ToolRequests;
  builtinProjects: {
    /** What the process for a project needs, until it is disposed of. */
    prepareRun(project: LocalProjectSummary): Promise<BuiltinProjectUse>;
  };
}

/** Names another script runtime than the one that runs the application. */
const NODE_VARIABLE = "ORVANTA_DESKTOP_NODE_PATH";

/** Windows takes the shortest command lines: 32,767 characters with the program. */
const MAX_COMMAND_LENGTH = 30_000;

/** Tells a project's code that it runs on behalf of the desktop. */
export const DESKTOP_PLATFORM_ENV = { WORKFLOW_RUNTIME_PLATFORM: "desktop" };

/**
 * Runs one command of the command-line tool. Whatever runs a project's code or reads its sources does so
 * in a process of its own, which may loop, crash or eat memory without harm to the application.
 */
export function runTool(
  settings: ToolSettings,
  command: string[],
  options: ToolProcessOptions,
): Promise<ToolOutcome> {
  const { isPackaged, userDataDirectory, env } = settings;
  const { repoRoot, cliPath, useDevelopmentConditions } = resolveWorkflowRuntimePaths(settings);
  const conditions = useDevelopmentConditions ? ["--conditions=development"] : [];
  // A message to a workflow can be of any length.
  const commandText = JSON.stringify(command);
  const isLong = commandText.length > MAX_COMMAND_LENGTH;
  return runToolProcess(
    env[NODE_VARIABLE]?.trim() || process.execPath,
    [...conditions, cliPath, ...(isLong ? [] : command)],
    {
      ...(isLong && { input: commandText }),
      watchesHost: command[0] !== "workspace",
      ...options,
      env: {
        ...(isLong && { [ORVANTA_ARGUMENTS_ON_INPUT_ENV]: "1" }),
        ...env,
        ...(!isPackaged && { WORKFLOW_REPO_ROOT: repoRoot }),
        ORVANTA_DESKTOP_CONFIG_DIR: userDataDirectory,
        ...options.env,
      },
    },
  );
}

/** The page's language for everything that a run process says. */
export function createRuntimeLocaleEnv(locale: string | undefined): Record<string, string> {
  const language = normalizeLocale(locale);
  // The tool goes by the first and sets the second for the project's code.
  return { ORVANTA_LOCALE: language, WORKFLOW_RUNTIME_LOCALE: language };
}
