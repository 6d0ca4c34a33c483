/** Where built-in projects come from and where they are kept, for those who don't load the rest. */
import path from "node:path";

const SOURCE_ROOT_VARIABLE = "WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT";

export function resolveBuiltinProjectsRoot(userDataDirectory: string): string {
  return path.join(userDataDirectory, "builtin-projects");
}

/** Whoever works on the built-in projects themselves runs them from their sources. */
export function isLocalBuiltinSourceMode(settings: {
  isPackaged: boolean;
  env: NodeJS.ProcessEnv;
}): boolean {
  return !settings.isPackaged && settings.env["WORKFLOW_LOCAL_SOURCE_MODE"] === "1";
}

/** Holds a folder for each project. They lie beside the application's own when nothing else is said. */
export function readBuiltinSourceRoot(settings: {
  appPath: string;
  env: NodeJS.ProcessEnv;
}): string {
  const chosen = settings.env[SOURCE_ROOT_VARIABLE]?.trim();
  return chosen ? path.resolve(chosen) : path.dirname(path.resolve(settings.appPath));
}
