import { mkdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { parseRunEnvContent } from "@orvanta/shared/env-file";
import {
  configureLocalProjectDirectories,
  configureLocalProjectRegistryNamespace,
  createDevelopmentRegistryNamespace,
  readDevelopmentUserDataProfile,
  resolveDevelopmentUserDataDir,
} from "../local-projects/index.ts";
import type { DesktopShell } from "../../shell/index.ts";

/** Settings of the application's own start. */
export const USER_DATA_VARIABLE = "ORVANTA_DESKTOP_USER_DATA_DIR";
export const PROFILE_VARIABLE = "ORVANTA_DESKTOP_DEV_PROFILE";
export const SMOKE_VARIABLE = "ORVANTA_DESKTOP_SMOKE";

interface UserDataOptions {
  shell: DesktopShell;
  env: NodeJS.ProcessEnv;
  isPackaged: boolean;
  repoRoot: string;
}

/**
 * Chooses where everything of this user is kept. Running from sources has a place of its own, where
 * each checkout keeps its own list of projects, so that trying things out never touches the real data.
 */
export function chooseUserDataDirectory(options: UserDataOptions): string {
  const { shell, env, isPackaged, repoRoot } = options;
  const { appData } = shell.directories;
  const override = env[USER_DATA_VARIABLE]?.trim();
  const standard = isPackaged
    ? path.join(appData, shell.name)
    : resolveDevelopmentUserDataDir({
        appData,
        appName: shell.name,
        profile: readDevelopmentUserDataProfile(env[PROFILE_VARIABLE]),
      });
  const userData = override ? path.resolve(override) : standard;
  mkdirSync(userData, { recursive: true });

  configureLocalProjectDirectories({
    userData,
    get documents() {
      return shell.directories.documents;
    },
  });
  if (!isPackaged && !override) {
    configureLocalProjectRegistryNamespace(createDevelopmentRegistryNamespace(repoRoot));
  }
  return userData;
}

/** Adds the variables of the application's own `.env` file; those that are set already stay. */
export function loadDesktopEnv(appPath: string, env: NodeJS.ProcessEnv): void {
  let text: string;
  try {
    text = readFileSync(path.join(appPath, ".env"), "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return;
    throw error;
  }
  for (const [name, value] of parseRunEnvContent(text)) env[name] ??= value;
}
