import { mkdirSync } from "node:fs";
import path from "node:path";
import { parseRunEnvContent, readEnvFile } from "@orvanta/shared/env-file";
import type { DesktopShell } from "../../shell/index.ts";

/** Settings of the application's own start. */
const USER_DATA_VARIABLE = "ORVANTA_DESKTOP_USER_DATA_DIR";
const PROFILE_VARIABLE = "ORVANTA_DESKTOP_DEV_PROFILE";

const SHARED_PROFILE = "shared";

type DevelopmentUserDataProfile = "primary" | typeof SHARED_PROFILE;

/** The place that the user has chosen for everything of theirs. */
export function readUserDataOverride(env: NodeJS.ProcessEnv): string | undefined {
  const chosen = env[USER_DATA_VARIABLE]?.trim();
  return chosen ? path.resolve(chosen) : undefined;
}

/**
 * Chooses where everything of this user is kept. An installed application has another place than one that runs from
 * its sources; as long as there are no installers, everybody's real data lie in the latter.
 */
export function chooseUserDataDirectory(options: {
  shell: DesktopShell;
  env: NodeJS.ProcessEnv;
  isPackaged: boolean;
}): string {
  const { shell, env, isPackaged } = options;
  const { appData } = shell.directories;
  const profile = readDevelopmentUserDataProfile(env[PROFILE_VARIABLE]);
  const standard = isPackaged
    ? path.join(appData, shell.name)
    : resolveDevelopmentUserDataDir({ appData, appName: shell.name, profile });
  const userData = readUserDataOverride(env) ?? standard;
  // Holds all that the user's runs and conversations have said.
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  return userData;
}

function readDevelopmentUserDataProfile(value = ""): DevelopmentUserDataProfile {
  return value.trim() === SHARED_PROFILE ? SHARED_PROFILE : "primary";
}

function resolveDevelopmentUserDataDir(options: {
  appData: string;
  appName: string;
  profile: DevelopmentUserDataProfile;
}): string {
  const suffix = options.profile === SHARED_PROFILE ? `-dev-${SHARED_PROFILE}` : "-dev";
  return path.resolve(options.appData, `${options.appName}${suffix}`);
}

/** Adds the variables of the application's own `.env` file; those that are set already stay. */
export function loadDesktopEnv(appPath: string, env: NodeJS.ProcessEnv): void {
  const text = readEnvFile(path.join(appPath, ".env"));
  for (const [name, value] of parseRunEnvContent(text)) env[name] ??= value;
}
